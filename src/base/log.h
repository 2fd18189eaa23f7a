// The program's two voices: errors for people on standard error, and one-line JSON diagnostics for
// tools on standard output. Both may be used from any thread.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace zrv {

void log_error(std::string_view message);

// For example {"zrv_stage":"client_progress", ...}.
void print_diagnostic(const Json& record);

// Keeps what is written while it lives, in place of the streams. For tests; one at a time.
class LogCapture {
 public:
  LogCapture();
  ~LogCapture();
  LogCapture(const LogCapture&) = delete;
  LogCapture& operator=(const LogCapture&) = delete;

  std::vector<std::string> errors() const;
  std::vector<std::string> diagnostics() const;

 private:
  friend struct LogSink;
  std::vector<std::string> errors_;
  std::vector<std::string> diagnostics_;
};

}  // namespace zrv
