// One line for each step that decides about the lease, to tell from a log why a server lost it.
#pragma once

#include <cstdint>
#include <string_view>

namespace zrv {

class MainLoop;
struct ApiResponse;

struct LeaseState {
  std::int64_t deadline_ms = -1;
  bool registered = false;
  bool heartbeat_pending = false;
};

class LeaseTrace {
 public:
  static constexpr int MAX_LINES = 96;  // the retirement may add one more

  // `stage` is "registration_start", "heartbeat_result", "retire" ...; `started_ms` is -1 for what takes no
  // time.
  void write(std::string_view stage, const MainLoop& loop, const LeaseState& lease,
             std::int64_t started_ms = -1, const ApiResponse* response = nullptr);

 private:
  int lines_ = 0;
};

}  // namespace zrv
