#include <gtest/gtest.h>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

TEST(Commands, AreRefusedWhenStaleEarlyOrTurningTooFast) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  test.match.tick = 100;
  actor.last_command_tick = 99;
  const struct {
    const char* name;
    int tick;
    double yaw;
    bool accepted;
  } cases[] = {
      {"seven ticks late", 93, 0.0, false},
      {"six ticks late", 94, 0.0, true},
      {"two ticks ahead", 102, 0.0, true},
      {"three ticks ahead", 103, 0.0, false},
      {"half a radian in one tick", 100, 0.5, false},
      {"24 degrees in one tick", 100, 4.0 * PI / 30.0, true},
      {"half a radian in two ticks", 101, 0.5, true},
  };
  std::int64_t sequence = 0;
  for (const auto& c : cases) {
    Command command = ZrvRules::command(c.tick, ++sequence);
    command.yaw = c.yaw;
    EXPECT_EQ(test.match.submit(actor.actor_id, command), c.accepted) << c.name;
  }
  EXPECT_FALSE(test.match.submit(actor.actor_id, ZrvRules::command(101, 1))) << "an old sequence";
  actor.spawn_tick = 101;
  EXPECT_FALSE(test.match.submit(actor.actor_id, ZrvRules::command(100, ++sequence))) << "an earlier life";
}

TEST(Commands, TurningPastTheBackIsAShortWay) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  actor.yaw = 3.1;
  Command turn = test.command(actor);
  turn.yaw = -3.1;
  EXPECT_TRUE(test.act(actor, turn));
  EXPECT_EQ(actor.yaw, -3.1);
}

TEST(Commands, TheLastOneIsHeldForSevenTicks) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  Command run = test.command(actor);
  run.move_y = -1.0;
  run.jump = true;
  ASSERT_TRUE(test.act(actor, run));
  EXPECT_GT(actor.velocity().y, 4.0);
  double before = actor.position().z;
  for (int i = 0; i < 7; ++i) {
    test.step();
    EXPECT_LT(actor.position().z, before - 0.1);
    before = actor.position().z;
  }
  test.step();
  EXPECT_EQ(actor.position().z, before);
  test.step(30);
  EXPECT_LT(actor.position().y, 0.01);  // the jump was not repeated
}

TEST(Commands, ADisconnectedPlayerStandsStillAtOnce) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  Command run = test.command(actor);
  run.move_x = 1.0;
  run.crouch = true;
  test.act(actor, run);
  ASSERT_TRUE(actor.crouched);
  actor.connected = false;
  const Vec3 at = actor.position();
  test.step();
  EXPECT_EQ(actor.position(), at);
  EXPECT_FALSE(actor.crouched);
}

}  // namespace
}  // namespace zrv
