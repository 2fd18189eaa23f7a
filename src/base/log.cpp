#include "base/log.h"

#include <cassert>
#include <cstdio>
#include <mutex>

#include "base/json.h"

namespace zrv {

// The streams belong to the whole process, and so does what stands in for them.
struct LogSink {
  std::mutex mutex;
  LogCapture* capture = nullptr;

  static LogSink& get() {
    static LogSink sink;
    return sink;
  }

  void write(std::FILE* stream, std::vector<std::string> LogCapture::* kept, std::string_view line) {
    const std::scoped_lock lock(mutex);
    if (capture) {
      (capture->*kept).emplace_back(line);
      return;
    }
    std::fprintf(stream, "%.*s\n", static_cast<int>(line.size()), line.data());
    std::fflush(stream);
  }

  static void error(std::string_view line) { get().write(stderr, &LogCapture::errors_, line); }
  static void diagnostic(std::string_view line) { get().write(stdout, &LogCapture::diagnostics_, line); }
};

void log_error(std::string_view message) {
  LogSink::error(message);
}

void print_diagnostic(const Json& record) {
  LogSink::diagnostic(to_text(record));
}

LogCapture::LogCapture() {
  LogSink& sink = LogSink::get();
  const std::scoped_lock lock(sink.mutex);
  assert(!sink.capture);
  sink.capture = this;
}

LogCapture::~LogCapture() {
  LogSink& sink = LogSink::get();
  const std::scoped_lock lock(sink.mutex);
  sink.capture = nullptr;
}

std::vector<std::string> LogCapture::errors() const {
  const std::scoped_lock lock(LogSink::get().mutex);
  return errors_;
}

std::vector<std::string> LogCapture::diagnostics() const {
  const std::scoped_lock lock(LogSink::get().mutex);
  return diagnostics_;
}

}  // namespace zrv
