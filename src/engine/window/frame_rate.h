// Counts the frames of a second, and holds them back where fewer are wanted: a cap keeps phones cool.
#pragma once

#include <cstdint>

#include "base/clock.h"

namespace zrv {

class FrameRate {
 public:
  explicit FrameRate(const Clock& clock) : clock_(clock), second_us_(clock.us()), due_us_(second_us_) {}

  int most = 0;  // a second; 0: as many as the display shows
  int last_second() const { return last_second_; }

  // Call this after each frame. Gives the microseconds to wait before the next may begin; where nobody may
  // wait, as in a browser, leave out frames that begin earlier.
  std::int64_t frame_done();

 private:
  const Clock& clock_;
  std::int64_t second_us_;
  std::int64_t due_us_;
  int count_ = 0;
  int last_second_ = 0;
};

}  // namespace zrv
