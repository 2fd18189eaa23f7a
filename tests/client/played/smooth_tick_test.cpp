#include "client/played/smooth_tick.h"

#include <gtest/gtest.h>

#include "base/random.h"

namespace zrv {
namespace {

TEST(SmoothTick, GlidesThoughSnapshotsComeUnevenly) {
  constexpr double FRAME = 1.0 / 60.0, EVEN = FRAME * ZrvRules::HZ;
  Random random(3);
  SmoothTick smooth;
  int tick = 100;
  double before = smooth.frame(tick, FRAME), next = 0.0;
  for (int i = 1; i < 3600; ++i) {
    const double now = i * FRAME;
    if (now >= next) {
      tick = 100 + static_cast<int>(now * ZrvRules::HZ);
      next = now + 0.05 + random.real(-0.02, 0.02);
    }
    const double at = smooth.frame(tick, FRAME);
    EXPECT_NEAR(at - before, EVEN, EVEN * 0.2);
    EXPECT_NEAR(at, tick, 3.0);
    EXPECT_FALSE(smooth.stands());
    before = at;
  }
  for (int i = 0; i < 60; ++i) before = smooth.frame(tick, FRAME);
  EXPECT_LE(before, tick + 3.0) << "nothing happens without the match";
  EXPECT_TRUE(smooth.stands());
  EXPECT_EQ(smooth.frame(5, FRAME), 5.0) << "another match";
}

}  // namespace
}  // namespace zrv
