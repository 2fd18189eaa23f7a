/*
 * Checks grenades, molotovs and rockets from the hand to the damage they do. Some tests go through
 * commands and ticks; others call throw_grenade, explode or the flight step directly, to leave out
 * what comes before. Most expected numbers count ticks from the first hold, the throw or the
 * pick-up, so an added step shifts them.
 */
#include <gtest/gtest.h>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

TEST(Grenades, CookInTheHandAndHurtByDistance) {
  TestMatch test;
  ZrvActor& thrower = test.add(Team::red, {0, 0, 0});
  test.step();
  Command hold = test.command(thrower);
  hold.grenade = true;
  test.act(thrower, hold);
  ASSERT_GE(thrower.cook_tick, 0);
  // The first hold has started the fuse of 90 ticks. The thirtieth round lets go, which leaves 60
  // for the flight.
  for (int i = 0; i < 30; ++i) {
    hold = test.command(thrower);
    hold.grenade = i < 29;
    test.act(thrower, hold);
  }
  ASSERT_EQ(test.match.grenades_live.size(), 1u);
  EXPECT_EQ(test.match.grenades_live[0].explode_tick, test.match.tick + 60);
  EXPECT_EQ(thrower.grenades, 1);
  test.step(60);
  EXPECT_TRUE(test.match.grenades_live.empty());
  EXPECT_EQ(test.take<ExplosionEvent>().size(), 1u);
}

TEST(Grenades, HeldTooLongGoOffInTheHand) {
  TestMatch test;
  ZrvActor& thrower = test.add(Team::red, {0, 0, 0});
  // Health is checked before each act, so the first 90 holds must do no harm and the 91st, 90
  // ticks after the first, sets it off.
  for (int i = 0; i <= 90; ++i) {
    EXPECT_EQ(thrower.health, 100);
    Command hold = test.command(thrower);
    hold.grenade = true;
    test.act(thrower, hold);
  }
  EXPECT_LT(thrower.health, 60);
  EXPECT_EQ(thrower.grenades, 1);
}

TEST(Grenades, BlastReachesEnemiesAndTheThrowerButNotHisTeam) {
  TestMatch test;
  ZrvActor& thrower = test.add(Team::red, {0, 0, 5.9});
  ZrvActor& friendly = test.add(Team::red, {1, 0, 0});
  ZrvActor& edge = test.add(Team::blue, {0, 0, -5.9});
  ZrvActor& hidden = test.add(Team::blue, {-4, 0, 0});
  test.wall({-2, 1.5, 0}, {0.2, 3, 4});
  // Edge and thrower are equally far from the blast, 5.9 of 6 metres along the ground, but he
  // loses 8 where the enemy loses 17.
  test.match.explode({0, 0.9, 0}, 6.0, 110, &thrower, Side(Team::red), Cause::grenade);
  EXPECT_EQ(edge.health, 83);
  EXPECT_EQ(thrower.health, 92);
  EXPECT_EQ(friendly.health, 100);
  EXPECT_EQ(hidden.health, 100);
}

TEST(Grenades, NeverLeaveTheHandBehindAWall) {
  TestMatch test;
  ZrvActor& thrower = test.add(Team::red, {0, 0, 0});
  test.wall({0.4, 1.5, 0}, {0.1, 3, 6});  // at his right shoulder, as thin as a fence
  thrower.yaw = -0.9;
  test.match.throw_grenade(thrower);
  // The near face of the wall is at 0.4 less half of 0.1, which is 0.35.
  EXPECT_LT(test.match.grenades_live.at(0).flight.position.x, 0.35);
}

TEST(Grenades, RollToRest) {
  TestMatch test;
  ZrvGrenadeArc::Flight flight{{0, 1.5, 0}, {3, 0, 0}};
  for (int i = 0; i < 200; ++i) ZrvGrenadeArc::step(flight, test.match.arena.world());
  // The speed must be exactly zero, so the step has to stop a slow grenade and not just brake it.
  EXPECT_EQ(flight.velocity, Vec3{0.0});
  EXPECT_NEAR(flight.position.y, ZrvGrenadeArc::RADIUS, 0.001);
  EXPECT_GT(flight.position.x, 1.0);
}

TEST(Molotovs, BurnWhereTheyBreakAndVanishWhereTheyDoNot) {
  TestMatch test;
  ZrvActor& thrower = test.add(Team::red, {0, 0, 0});
  ZrvActor& enemy = test.add(Team::blue, {1, 0, 0});
  thrower.throwable = Throwable::molotov;
  ASSERT_TRUE(test.match.throw_grenade(thrower, 0, true));  // dropped at his feet
  test.step(30);
  ASSERT_EQ(test.match.fire_sim.areas.size(), 1u);
  // One pulse has burnt so far: 12 for the enemy and half of it for the thrower.
  EXPECT_EQ(enemy.health, 88);
  EXPECT_EQ(thrower.health, 94);
  test.step(300);
  EXPECT_TRUE(test.match.fire_sim.areas.empty());
  EXPECT_EQ(enemy.deaths, 1);  // 19 pulses of 12 in the fire

  // Two ticks are too few to fall 500 metres, so the fuse runs out in the air and no fire may
  // start.
  test.match.grenades_live.push_back({.kind = Throwable::molotov,
                                      .id = 99,
                                      .flight = {{0, 500, 0}, {0, 0, 0}},
                                      .explode_tick = test.match.tick + 2});
  test.step(3);
  EXPECT_TRUE(test.match.grenades_live.empty());
  EXPECT_TRUE(test.match.fire_sim.areas.empty());
}

TEST(Rockets, HitAndSplashAndAreThrownAway) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {-5, 0, 35});
  ZrvActor& target = test.add(Team::blue, {-5, 0, 20});
  // Enough health to survive, so that the loss can show the direct hit and the splash together.
  target.max_health = target.health = 1000;
  test.step();
  ASSERT_EQ(shooter.weapon.model, Model::rpg);  // he stood on the launcher's spot
  EXPECT_EQ(test.match.rpg_spots_ready(), std::vector<int>{1});
  test.look_at(shooter, {-5, 1, 20});
  Command fire = test.command(shooter);
  fire.fire = true;
  test.act(shooter, fire);
  EXPECT_LT(target.health, 1000 - 160 - 80);
  EXPECT_EQ(shooter.weapon.id, Slot::rifle);
  EXPECT_FALSE(shooter.special);
}

TEST(Rockets, ASpotServesOneFighterAMinute) {
  TestMatch test;
  ZrvActor& first = test.add(Team::red, {-5, 0, 35});
  ZrvActor& second = test.add(Team::blue, {-5, 0, 34.5});
  // The first step hands over the launcher, and the spot is filled again 1800 ticks after that, at
  // step 1801.
  test.step(1800);
  EXPECT_TRUE(first.special);
  EXPECT_FALSE(second.special);
  test.step();
  EXPECT_TRUE(second.special);
}

}  // namespace
}  // namespace zrv
