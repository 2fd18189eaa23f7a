#include "sim/actor/cover.h"

#include <gtest/gtest.h>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

// Low cover at (0, 0, 30) and high cover at (10, 0, 30), both facing -z.
struct Covered : testing::Test {
  TestMatch test;

  void hold(ZrvActor& actor, int ticks, double move_x = 0.0, bool aim = false) {
    for (int i = 0; i < ticks; ++i) {
      Command command = test.command(actor);
      command.move_x = move_x;
      command.aim = aim;
      test.act(actor, command);
    }
  }
};

TEST_F(Covered, PullsInCrouchesAndStandsToAim) {
  ZrvActor& actor = test.add(Team::red, {0.5, 0, 30.5});
  hold(actor, 20);
  EXPECT_EQ(actor.cover_id, 0);
  EXPECT_NEAR(glm::distance(actor.position(), {0, 0, 30}), 0.0, 0.01);
  EXPECT_TRUE(actor.crouched);
  hold(actor, 1, 0.0, true);
  EXPECT_FALSE(actor.crouched);
  EXPECT_TRUE(actor.cover_peek);
}

TEST_F(Covered, LeansOutOfHighCover) {
  ZrvActor& actor = test.add(Team::red, {10, 0, 30});
  actor.yaw = -0.3;  // to the right of the cover
  hold(actor, 20, 0.0, true);
  EXPECT_NEAR(actor.position().x, 10.75, 0.01);
}

TEST_F(Covered, LetsGoWhoWalksAwayAndWaitsBeforeItPullsAgain) {
  ZrvActor& actor = test.add(Team::red, {0, 0, 30});
  hold(actor, 5);
  ASSERT_EQ(actor.cover_id, 0);
  hold(actor, 1, 1.0);
  EXPECT_EQ(actor.cover_id, -1);
  EXPECT_FALSE(actor.crouched);
  hold(actor, 11);
  EXPECT_EQ(actor.cover_id, -1);
  hold(actor, 1);
  EXPECT_EQ(actor.cover_id, 0);
}

TEST_F(Covered, HoldsAgainstALightPushAndLetsGoWhoIsCarriedOff) {
  ZrvActor& actor = test.add(Team::red, {0, 0, 30});
  hold(actor, 1);
  hold(actor, 5, 0.35);
  EXPECT_EQ(actor.cover_id, 0);
  actor.place({1.7, 0, 30}, Vec3{0.0}, true);
  hold(actor, 1);
  EXPECT_EQ(actor.cover_id, -1);
  actor.place({0.8, 0, 30}, Vec3{0.0}, true);
  hold(actor, 1);
  EXPECT_EQ(actor.cover_id, 0) << "nothing keeps him from coming back at once";
}

TEST_F(Covered, ShieldsFromTheFrontOnly) {
  ZrvActor& actor = test.add(Team::red, {0, 0, 30});
  hold(actor, 5);
  const struct {
    const char* name;
    Vec3 from;
    Cause cause;
    double scale;
  } cases[] = {{"front", {0, 0, 10}, Cause::rifle, 0.35},
               {"behind", {0, 0, 39}, Cause::rifle, 1.0},
               {"grenade", {0, 0, 10}, Cause::grenade, 1.0},
               {"fire", {0, 0, 28}, Cause::molotov, 0.35}};
  for (const auto& c : cases) EXPECT_EQ(ZrvCover::damage_scale(actor, c.from, c.cause), c.scale) << c.name;
  EXPECT_EQ(ZrvCover::write_wire(actor), 2);
}

}  // namespace
}  // namespace zrv
