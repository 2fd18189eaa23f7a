/*
 * Reads the system's steady and wall clocks, or counts recorded frames in place of time.
 */
#include "base/clock.h"

#include <chrono>

#include "base/main_loop.h"

namespace zrv {

std::int64_t SystemClock::us() const {
  const auto now = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::duration_cast<std::chrono::microseconds>(now).count();
}

double SystemClock::unix_seconds() const {
  return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

std::int64_t ZrvClock::ms() const {
  // 45 recorded frames make 1500 ms, however long they took to draw.
  return recorded_ ? recorded_->frames() * 1000 / 30 : clock_->ms();
}

}  // namespace zrv
