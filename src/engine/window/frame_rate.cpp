#include "engine/window/frame_rate.h"

#include <algorithm>

namespace zrv {

std::int64_t FrameRate::frame_done() {
  constexpr std::int64_t SECOND_US = 1'000'000;
  const std::int64_t now_us = clock_.us();
  ++count_;
  if (now_us - second_us_ >= SECOND_US) {
    last_second_ = static_cast<int>(count_ * SECOND_US / (now_us - second_us_));
    second_us_ = now_us;
    count_ = 0;
  }
  // The wait is counted from when the last frame was due, so that small delays don't add up; long ones are
  // forgotten.
  due_us_ = most > 0 ? std::max(due_us_ + SECOND_US / most, now_us) : now_us;
  return due_us_ - now_us;
}

}  // namespace zrv
