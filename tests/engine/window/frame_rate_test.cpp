#include "engine/window/frame_rate.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

// Three seconds on a display that shows 60 a second, with a drawing that takes `draw_ms`.
int frames_a_second(int most, int draw_ms) {
  ManualClock clock;
  FrameRate rate(clock);
  rate.most = most;
  while (clock.ms() < 3000) {
    clock.advance_ms(draw_ms);
    clock.advance_us(16'667 - clock.us() % 16'667);  // until the display takes it
    clock.advance_us(rate.frame_done());
  }
  return rate.last_second();
}

TEST(FrameRate, HoldsBackButNeverBelowTheCap) {
  const struct {
    const char* name;
    int most, draw_ms, expected;
  } cases[] = {
      {"no cap", 0, 5, 60},
      {"cap at the display's pace", 60, 5, 60},
      {"half of it", 30, 5, 30},
      {"slower than the cap by itself", 60, 30, 30},
  };
  for (const auto& [name, most, draw_ms, expected] : cases)
    EXPECT_NEAR(frames_a_second(most, draw_ms), expected, 1) << name;
}

}  // namespace
}  // namespace zrv
