#include "client/people/legs.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

struct Way {
  const char* name;
  Vec2f velocity;  // x to the left, y ahead
  float least, most;
  bool backwards;
};

TEST(Gait, LegsPointWhereHeGoes) {
  constexpr std::array WAYS{
      Way{"standing", {0.1f, 0.1f}, 0.0f, 0.0f, false}, Way{"ahead", {0, 5}, 0.0f, 0.0f, false},
      Way{"left", {4, 0}, 0.9f, 1.6f, false},           Way{"right", {-4, 0}, -1.6f, -0.9f, false},
      Way{"back", {0, -4}, -0.01f, 0.01f, true},        Way{"back and left", {3, -3}, -0.8f, -0.4f, true},
      Way{"back and right", {-3, -3}, 0.4f, 0.8f, true}};
  for (const Way& way : WAYS) {
    const Gait gait = gait_for(way.velocity, {});
    EXPECT_GE(gait.turn, way.least) << way.name;
    EXPECT_LE(gait.turn, way.most) << way.name;
    EXPECT_EQ(gait.backwards, way.backwards) << way.name;
  }
}

// Straight to the side is neither ahead nor back; legs that swapped with every tremble would whirl about.
TEST(Gait, LegsTurnAsLittleAsTheyCan) {
  const Gait left = gait_for({4.0f, 0.3f}, {});
  for (const float tremble : {-0.3f, 0.3f}) {
    EXPECT_EQ(gait_for({4.0f, tremble}, left).backwards, left.backwards);
    const Gait right = gait_for({-4.0f, tremble}, left);
    EXPECT_TRUE(right.backwards);
    EXPECT_NEAR(right.turn, left.turn, 0.2f);
  }
}

TEST(Gait, FeetStayUntilATurnGetsUncomfortable) {
  Legs legs;
  const auto turn_to = [&](float yaw) { return legs.follow({}, yaw, 1.0 / 60.0); };
  EXPECT_FALSE(turn_to(3.1f)) << "the first view is no turn";
  EXPECT_FALSE(turn_to(-2.9f));  // to the left, past the back
  EXPECT_NEAR(legs.turn, -0.283f, 0.01f);
  EXPECT_TRUE(turn_to(-2.3f));
  int frames = 0;
  while (turn_to(-2.3f) && ++frames < 60) continue;
  EXPECT_LT(frames, 30);
  EXPECT_EQ(legs.turn, 0.0f);
}

TEST(Gait, WhoStopsAskewStepsBackBelowHimself) {
  constexpr float SECONDS = 1.0f / 60.0f, STEPS = 5.0f;  // radians a second
  Legs legs;
  for (int i = 0; i < 60; ++i) legs.follow({1.8f, false, true}, 0.0f, SECONDS);
  for (int i = 0; i < 60; ++i) {
    const float was = legs.turn;
    legs.follow({}, 0.0f, SECONDS);
    EXPECT_LT(was - legs.turn, STEPS * SECONDS);
  }
  EXPECT_EQ(legs.turn, 0.0f);
}

}  // namespace
}  // namespace zrv
