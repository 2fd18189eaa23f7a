#include <gtest/gtest.h>

#include "tests/sim/shipped_content.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

// Barrels stand at x = 20, 21, 25 and 30.
TEST(Barrels, ChainInOneTickAndFuseWhenLeftWithLittle) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {0, 0, 0});
  auto& barrels = test.match.environment_sim.barrels;
  test.match.environment_sim.damage_barrel(0, 60, &shooter);
  EXPECT_EQ(barrels[0].fuse, test.match.tick + 60);
  test.step(59);
  EXPECT_FALSE(barrels[0].exploded);
  test.step();
  EXPECT_TRUE(barrels[0].exploded);
  EXPECT_TRUE(barrels[1].exploded);
  EXPECT_FALSE(barrels[2].exploded);
  const auto blasts = test.take<ExplosionEvent>();
  ASSERT_EQ(blasts.size(), 2u);
  EXPECT_EQ(blasts[1].owner, shooter.actor_id);
  EXPECT_EQ(test.match.fire_sim.areas.size(), 2u);
}

TEST(Barrels, StopBulletsAndTakeThem) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {30, 0, 30});
  ZrvActor& behind = test.add(Team::blue, {30, 0, 10});
  test.step();
  test.look_at(shooter, {30, 0.6, 20});
  Command fire = test.command(shooter);
  fire.fire = fire.aim = true;
  test.act(shooter, fire);
  EXPECT_EQ(test.match.environment_sim.barrels[3].health, 55);
  EXPECT_EQ(behind.health, 100);
}

TEST(Fires, AnOwnerlessOneBurnsEverybody) {
  TestMatch test;
  ZrvActor& red = test.add(Team::red, {0, 0, 0});
  ZrvActor& blue = test.add(Team::blue, {1, 0, 0});
  test.match.fire_sim.ignite({0, 1, 0}, 0, Side());
  test.step(15);
  EXPECT_EQ(red.health, 88);
  EXPECT_EQ(blue.health, 88);
  for (int i = 0; i < 20; ++i) test.match.fire_sim.ignite({-20, 0, -20}, 0, Side());
  EXPECT_EQ(test.match.fire_sim.areas.size(), 16u);
}

TEST(FireEngine, ComesPutsOutAndLeaves) {
  TestMatch test;
  ZrvActor& hunter = test.add(Team::red, {0, 0, -30});
  ZrvEnvironmentSim& environment = test.match.environment_sim;
  environment.dispatch_chance = 1.0;
  test.match.fire_sim.ignite({0, 0, 15}, 0, Side());
  ASSERT_TRUE(environment.truck);
  const int arrival = 30 * 30 / 12;
  test.step(arrival + 1);
  ASSERT_EQ(environment.firefighters.size(), 2u);
  test.take_events();
  environment.damage_firefighter(1, 500, &hunter, Cause::rifle);
  EXPECT_EQ(hunter.firefighter_defeats, 1);
  EXPECT_EQ(test.take<BroxPointsEvent>().at(0).points, 250);
  test.step(46);
  EXPECT_TRUE(test.match.fire_sim.areas.empty());
  test.step(21 + arrival + 1);
  EXPECT_FALSE(environment.truck);
}

TEST(FireEngine, WaitsForWhoStandsInItsWay) {
  TestMatch test;
  ZrvActor& stubborn = test.add(Team::red, {0, 0, 25});
  ZrvEnvironmentSim& environment = test.match.environment_sim;
  environment.dispatch_chance = 1.0;
  test.match.fire_sim.ignite({10, 0, 15}, 0, Side());
  test.step(300);
  ASSERT_TRUE(environment.truck);
  EXPECT_LT(std::abs(environment.truck->position.x), 3.5);
  EXPECT_LT(glm::distance(stubborn.position(), {0, 0, 25}), 0.01);
  test.step(601);
  EXPECT_FALSE(environment.truck);
}

TEST(Powerups, AreTakenOnceEachAndWearOff) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {-11, 0, -20});  // between shoes and dual wield
  test.step();
  EXPECT_EQ(test.match.powerups.taken_mask, 1);
  test.step();
  EXPECT_EQ(test.match.powerups.taken_mask, 3);
  EXPECT_TRUE(actor.offhand);
  EXPECT_DOUBLE_EQ(actor.speed_mult(), 1.25);
  test.step(1800);
  EXPECT_FALSE(actor.offhand);
  EXPECT_DOUBLE_EQ(actor.speed_mult(), 1.0);
  EXPECT_EQ(test.match.powerups.taken_mask, 3);
}

TEST(Barrels, PassOnLessWithDistance) {
  const struct {
    double apart;
    int health;
    bool fuse;
  } cases[] = {{1.0, 0, false}, {2.0, 7, true}, {3.0, 26, false}, {6.1, 80, false}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.apart);
    TestMatch test;
    auto& barrels = test.match.environment_sim.barrels;
    barrels[1].position = barrels[0].position + Vec3{c.apart, 0, 0};
    barrels[2].position = barrels[3].position = {-30, 0, -30};
    test.match.environment_sim.damage_barrel(0, 80, nullptr);
    EXPECT_EQ(barrels[1].health, c.health);
    EXPECT_EQ(barrels[1].fuse != 0, c.fuse);
  }
}

TEST(Fires, BurnEnemiesTheirOwnerAndBarrelsButNotHisTeam) {
  TestMatch test;
  ZrvActor& owner = test.add(Team::red, {20, 0, 18});
  ZrvActor& friendly = test.add(Team::red, {21, 0, 18});
  ZrvActor& enemy = test.add(Team::blue, {19, 0, 18});
  ZrvActor& on_roof = test.add(Team::blue, {20, 2.5, 16.6});
  test.wall({20, 1.25, 16}, {2, 2.5, 1});
  test.match.environment_sim.dispatch_chance = 0.0;
  test.match.fire_sim.ignite({20, 0, 18}, owner.actor_id, Side(Team::red));
  test.step(15);
  EXPECT_EQ(owner.health, 94);
  EXPECT_EQ(friendly.health, 100);
  EXPECT_EQ(enemy.health, 88);
  EXPECT_EQ(on_roof.health, 100) << "flames are as high as a man";
  test.step(89);
  EXPECT_FALSE(test.match.environment_sim.barrels[0].exploded);
  test.step(1);
  EXPECT_TRUE(test.match.environment_sim.barrels[0].exploded);
}

TEST(FireEngine, ComesOnlyWhereItCanHelp) {
  const struct {
    const char* name;
    Vec3 fire, wall;
    bool comes;
  } cases[] = {{"near", {0, 0, 10}, {0, 50, 0}, true},
               {"too_far", {0, 0, 4}, {0, 50, 0}, false},
               {"hidden", {0, 0, 10}, {0, 2, 15}, false},
               {"street_blocked", {0, 0, 10}, {25, 2, 25}, false},
               {"end_of_the_street", {35, 0, 25}, {0, 50, 0}, true}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    TestMatch test;
    ZrvEnvironmentSim& environment = test.match.environment_sim;
    environment.dispatch_chance = 1.0;
    test.wall(c.wall, {4, 4, 1});
    test.match.fire_sim.ignite(c.fire, 0, Side());
    ASSERT_EQ(environment.truck.has_value(), c.comes);
    if (!c.comes) continue;
    for (int i = 0; i < 400 && environment.truck; ++i) test.step();
    EXPECT_FALSE(environment.truck);
    EXPECT_TRUE(test.match.fire_sim.areas.empty());
    test.match.fire_sim.ignite(c.fire, 0, Side());
    EXPECT_FALSE(environment.truck) << "it rests for a while";
  }
}

TEST(FireEngine, ComesForABarrelOnEveryMap) {
  const Content& content = shipped_content();
  for (const std::string& map : content.maps.ids()) {
    ZrvMatch match(content, {.map = map});
    ZrvEnvironmentSim& environment = match.environment_sim;
    environment.dispatch_chance = 1.0;
    for (const auto& barrel : environment.barrels) match.fire_sim.ignite(barrel.position, 0, Side());
    EXPECT_TRUE(environment.truck) << map;
  }
}

TEST(FireEngine, TurnsAwayWhenTheFireIsOutOrNobodyCanGetOff) {
  TestMatch test;
  ZrvEnvironmentSim& environment = test.match.environment_sim;
  environment.dispatch_chance = 1.0;
  test.match.fire_sim.ignite({0, 0, 15}, 0, Side());
  test.step(10);
  test.match.fire_sim.areas.clear();
  test.step();
  EXPECT_EQ(environment.truck->phase, TruckPhase::board);
  test.step(20);
  EXPECT_EQ(environment.truck->phase, TruckPhase::leave);

  TestMatch narrow;
  narrow.match.environment_sim.dispatch_chance = 1.0;
  narrow.match.fire_sim.ignite({0, 0, 15}, 0, Side());
  narrow.wall({0, 0.5, 23.4}, {3, 1, 0.5});
  narrow.wall({0, 0.5, 26.6}, {3, 1, 0.5});
  narrow.step(80);
  EXPECT_TRUE(narrow.match.environment_sim.firefighters.empty());
  EXPECT_EQ(narrow.match.environment_sim.truck->phase, TruckPhase::board);
  EXPECT_EQ(narrow.match.fire_sim.areas.size(), 1u);
}

TEST(Powerups, NeedAFreeReachAndAUse) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {-10, 0, -19});
  test.wall({-10, 1, -19.6}, {3, 2, 0.1});
  test.step();
  EXPECT_EQ(test.match.powerups.taken_mask, 0);

  actor.place({-13, 0, -20}, Vec3{0.0}, true);  // between dual wield and other shoes
  actor.shoes_until = 1000;
  test.step(2);
  EXPECT_EQ(test.match.powerups.taken_mask, 2);
  test.match.apply_damage(actor, 1000, nullptr, Cause::barrel);
  EXPECT_FALSE(actor.offhand);
  EXPECT_EQ(actor.shoes_until, 0);
}

}  // namespace
}  // namespace zrv
