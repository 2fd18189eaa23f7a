#include <gtest/gtest.h>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

TEST(CallIns, NeedTheirStreakAndComeOncePerLife) {
  TestMatch test;
  ZrvActor& caller = test.add(Team::red, {0, 0, 0});
  ZrvActor& friendly = test.add(Team::red, {3, 0, 0});
  ZrvActor& enemy = test.add(Team::blue, {10, 0, 0});
  caller.streak = 2;
  EXPECT_FALSE(test.match.call_in(caller, CallIn::snitch));
  caller.streak = 3;
  EXPECT_TRUE(test.match.call_in(caller, CallIn::snitch));
  EXPECT_TRUE(test.match.revealed_for(friendly));
  EXPECT_TRUE(test.match.revealed_to_enemies(enemy));
  EXPECT_FALSE(test.match.revealed_for(enemy));
  test.step(54);
  EXPECT_FALSE(test.match.call_in(caller, CallIn::snitch));
  friendly.streak = 3;
  test.match.call_in(friendly, CallIn::snitch);
  EXPECT_EQ(test.match.snitch_tick(Side(Team::red)), 654 + 600);
}

TEST(CallIns, NobodyShootsBeforeHeHasHungUp) {
  TestMatch test;
  ZrvActor& caller = test.add(Team::red, {0, 0, 0});
  caller.streak = 3;
  ASSERT_TRUE(test.match.call_in(caller, CallIn::snitch));
  while (caller.shot_sequence == 0 && test.match.tick < 100) {
    Command command = test.command(caller);
    command.fire = true;
    test.act(caller, command);
  }
  EXPECT_EQ(test.match.tick, ZrvRules::PHONE_TICKS);
}

TEST(CallIns, HomiesComeStayAndLeaveWithTheirOwner) {
  TestMatch test;
  ZrvActor& caller = test.add(Team::red, {1, 0, 5});
  caller.streak = 5;
  ASSERT_TRUE(test.match.call_in(caller, CallIn::homies));
  ASSERT_EQ(test.match.actors.size(), 3u);
  EXPECT_EQ(test.match.actors[1]->actor_id, 100);
  EXPECT_EQ(test.match.actors[1]->position(), (Vec3{4.8, 0, 5}));
  EXPECT_EQ(test.match.actors[2]->position(), (Vec3{4.8, 0, 6.4}));
  EXPECT_EQ(test.match.core_count(), 1);

  test.match.actors[1]->protection_until = 0;
  test.match.apply_damage(*test.match.actors[1], 500, nullptr, Cause::barrel);
  test.step(44);
  EXPECT_EQ(test.match.actors.size(), 3u);
  test.step(1);
  EXPECT_EQ(test.match.actors.size(), 2u);
  test.match.expire_human(caller.actor_id, false);
  test.step();
  EXPECT_TRUE(test.match.actors.empty());
}

TEST(Driveby, TakesTheLaneWithEnemiesAndFiresWhileItCruises) {
  TestMatch test;
  ZrvActor& caller = test.add(Team::red, {-30, 0, 0});
  ZrvActor& near_lane = test.add(Team::blue, {12, 0, 0});
  near_lane.max_health = near_lane.health = 10000;
  ZrvActor& hidden = test.add(Team::blue, {8, 0, -24});
  test.wall({6, 1.5, -24}, {0.4, 3, 28});
  caller.streak = 7;
  ASSERT_TRUE(test.match.call_in(caller, CallIn::driveby));
  const DrivebyCar car = test.match.drivebys.at(0);
  EXPECT_EQ(car.lane, 3.0);
  EXPECT_EQ(car.direction, -1.0);
  const ZrvMapData& map = test.match.arena.map();
  EXPECT_EQ(ZrvMatch::driveby_position(map, car, car.start_tick), (Vec3{3, 0, 55}));
  EXPECT_NEAR(ZrvMatch::driveby_position(map, car, car.end_tick).z, -55, 0.2);

  ZrvActor& second = test.add(Team::red, {-30, 0, 5});
  second.streak = 7;
  EXPECT_FALSE(test.match.call_in(second, CallIn::driveby));  // one a side
  test.step(54 + 575);
  EXPECT_TRUE(test.match.drivebys.empty());
  EXPECT_LT(near_lane.health, 10000);
  EXPECT_EQ(hidden.health, 100) << "behind a wall";
  EXPECT_EQ((10000 - near_lane.health) % 8, 0);
}

TEST(Driveby, RunsOverWhoStandsInItsLane) {
  TestMatch test(Mode::ffa);
  ZrvActor& caller = test.add(Team::red, {-30, 0, 0});
  ZrvActor& other = test.add(Team::red, {-30, 0, 5});
  ZrvActor& victim = test.add(Team::red, {-3, 0, 0});
  caller.streak = other.streak = 7;
  ASSERT_TRUE(test.match.call_in(caller, CallIn::driveby));
  ASSERT_TRUE(test.match.call_in(other, CallIn::driveby));  // everybody is a side of his own here
  test.match.drivebys.pop_back();
  victim.max_health = victim.health = 250;  // more than its guns deal
  while (victim.alive() && !test.match.drivebys.empty()) test.step();
  EXPECT_EQ(victim.deaths, 1);
  EXPECT_EQ(caller.kills, 1);
  EXPECT_EQ(caller.rep, 50);
  EXPECT_EQ(caller.streak, 7);  // such kills earn no further call-ins
}

TEST(CallIns, WaitForTheMatchToBegin) {
  TestMatch test(Mode::tdm, false);
  ZrvActor& caller = test.add(Team::red, {0, 0, 0});
  caller.streak = 3;
  Command call = test.command(caller);
  call.call_in = CallIn::snitch;
  ASSERT_TRUE(test.act(caller, call));
  EXPECT_EQ(caller.phone_until, 0);
  test.match.phase = Phase::active;
  call = test.command(caller);
  call.call_in = CallIn::snitch;
  test.act(caller, call);
  EXPECT_EQ(caller.phone_until, test.match.tick + 54);
}

}  // namespace
}  // namespace zrv
