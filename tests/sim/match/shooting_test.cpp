/*
 * Plays short matches through TestMatch and checks what a shot or a blow does to health, events
 * and credit. A shooting test adds actors, builds a command with aimed_fire, hands it to test.act
 * and then reads health or the shot events; the damage tests pull no trigger and call apply_damage
 * on the match. Ticks are the clock here, so the steps between two shots decide whether a weapon
 * may fire again. References from test.add are kept while more actors join, so adding one must not
 * move the earlier ones.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

// The shooter is turned before his command is built, so the command starts from an actor who
// already faces the point. It serves for one act: a trigger held down means calling this again
// each tick.
Command aimed_fire(TestMatch& test, ZrvActor& shooter, const Vec3& at) {
  test.look_at(shooter, at);
  Command command = test.command(shooter);
  command.fire = command.aim = true;
  return command;
}

TEST(Shooting, HitsWhatThePlayerSawNotWhereItIsNow) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {0, 0, 0});
  ZrvActor& runner = test.add(Team::blue, {0, 0, -15});
  test.step(5);
  // The runner leaves the line of fire only now, and the next step makes one tick with him at x 5.
  // Looking one tick back therefore finds him still at x 0, where the shot is aimed, and it takes
  // 25 of his 100 health.
  runner.place({5, 0, -15}, Vec3{0.0}, true);
  test.step(1);
  Command command = aimed_fire(test, shooter, {0, 1, -15});
  command.view_tick = test.match.tick - 1;
  ASSERT_TRUE(test.act(shooter, command));
  EXPECT_EQ(runner.health, 75);
  EXPECT_EQ(test.take<ShotEvent>().at(0).hits, std::vector<int>{runner.actor_id});

  test.act(shooter, test.command(shooter));  // lets go of the trigger
  test.step(25);                             // so far back nobody looks: the shot meets the present
  command = aimed_fire(test, shooter, {0, 1, -15});
  command.view_tick = test.match.tick - 24;
  test.act(shooter, command);
  EXPECT_EQ(runner.health, 75);
}

// A friend in the line loses no health, yet he shields the enemy behind him just as the wall does
// later.
TEST(Shooting, AlliesAndWallsStopBullets) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {0, 0, 0});
  ZrvActor& friendly = test.add(Team::red, {0, 0, -5});
  ZrvActor& enemy = test.add(Team::blue, {0, 0, -10});
  test.step();
  test.act(shooter, aimed_fire(test, shooter, {0, 1, -10}));
  EXPECT_EQ(friendly.health, 100);
  EXPECT_EQ(enemy.health, 100);
  friendly.place({8, 0, 0}, Vec3{0.0}, true);
  test.wall({0, 1, -5}, {4, 2, 0.2});
  // Five ticks outlast the weapon's interval of three. Without them the enemy could stay whole
  // merely because no second shot was fired.
  test.step(5);
  test.act(shooter, aimed_fire(test, shooter, {0, 1, -10}));
  EXPECT_EQ(enemy.health, 100);
}

// The wait after a shot belongs to the weapon that fired it. The pump in slot 2 fires first, then
// slot 1 is asked for with the trigger held, and its shot has to wait out the pump's 22 ticks.
TEST(Shooting, SwitchingWeaponsDoesNotOutrunTheLastShot) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {0, 0, 0});
  shooter.apply_loadout(GameLoadout{.close = Model::s_pump});
  test.step();
  Command command = aimed_fire(test, shooter, {0, 1, -30});
  command.weapon_slot = 2;
  test.act(shooter, command);
  ASSERT_EQ(shooter.shot_sequence, 1);
  const int fired = test.match.tick;
  // Each act moves the match on by a tick, so the loop stops on the very tick of the second shot.
  while (shooter.shot_sequence == 1) {
    command = aimed_fire(test, shooter, {0, 1, -30});
    command.weapon_slot = 1;
    test.act(shooter, command);
  }
  EXPECT_EQ(test.match.tick, fired + 22);
}

TEST(Shooting, TwoWeaponsFireInTurns) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {0, 0, 0});  // interval of three ticks
  test.step();
  // Each hand keeps its own interval of three ticks: the right fires at 0, 3 and 6, the left at 2
  // and 5. The left would be due again at 8, just after the loop's last round, 7.
  shooter.begin_dual(test.match.tick + 1);
  std::vector<int> ticks;
  std::vector<Hand> hands;
  for (int i = 0; i < 8; ++i) {
    test.act(shooter, aimed_fire(test, shooter, {0, 1, -30}));
    for (const ShotEvent& shot : test.take<ShotEvent>()) {
      ticks.push_back(i);
      hands.push_back(shot.hand);
    }
  }
  EXPECT_EQ(ticks, (std::vector{0, 2, 3, 5, 6}));
  EXPECT_EQ(hands, (std::vector{Hand::right, Hand::left, Hand::right, Hand::left, Hand::right}));
}

TEST(Shooting, AnEmptyHandLeavesTheShotToTheOther) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {0, 0, 0});
  shooter.begin_dual(test.match.tick);
  // This empties the right hand. The left doesn't speed up to make good for it: nine ticks at one
  // shot in three give three shots.
  shooter.weapon.ammo = 0;
  for (int i = 0; i < 9; ++i) test.act(shooter, aimed_fire(test, shooter, {0, 1, -30}));
  const auto shots = test.take<ShotEvent>();
  ASSERT_EQ(shots.size(), 3u);
  for (const ShotEvent& shot : shots) EXPECT_EQ(shot.hand, Hand::left);
}

TEST(Shooting, ProtectionStopsBulletsUntilOneFires) {
  TestMatch test;
  ZrvActor& shooter = test.add(Team::red, {0, 0, 0});
  ZrvActor& fresh = test.add(Team::blue, {0, 0, -10});
  // The whole test ends long before tick 60, so only the shot that the protected actor fires
  // himself can have ended his protection.
  fresh.protection_until = 60;
  test.step();
  test.act(shooter, aimed_fire(test, shooter, {0, 1, -10}));
  EXPECT_EQ(fresh.health, 100);
  EXPECT_TRUE(test.take<ShotEvent>().at(0).hits.empty());
  // He aims far to the side, which shows that firing is enough and nobody has to be hit. The three
  // steps after it let the shooter's weapon become ready again.
  test.act(fresh, aimed_fire(test, fresh, {20, 1, -10}));
  test.step(3);
  test.act(shooter, aimed_fire(test, shooter, {0, 1, -10}));
  EXPECT_EQ(fresh.health, 75);
}

// The numbers give the capsule's size: from z 5 the ray meets its side after 4.65, so the radius
// is 0.35, and from y 5 it meets the top after 3.2, so the height is 1.8. The misses lie just
// beyond, at 0.36 and 1.9, and a miss is an infinite distance.
TEST(Shooting, RayMeetsTheCapsuleFromOutsideOnly) {
  const Vec3 feet{0, 0, 0};
  const struct {
    const char* name;
    Vec3 origin, direction;
    double distance;
  } cases[] = {
      {"side", {0, 1, 5}, {0, 0, -1}, 4.65},
      {"over the head", {0, 1.9, 5}, {0, 0, -1}, INFINITY},
      {"past the shoulder", {0.36, 1, 5}, {0, 0, -1}, INFINITY},
      {"from above", {0, 5, 0}, {0, -1, 0}, 3.2},
      {"away", {0, 1, 5}, {0, 0, 1}, INFINITY},
  };
  for (const auto& c : cases)
    EXPECT_DOUBLE_EQ(ZrvMatch::ray_capsule_distance(c.origin, c.direction, feet), c.distance) << c.name;
}

TEST(Damage, GoesThroughArmourAndCredits) {
  TestMatch test(Mode::tdm);
  ZrvActor& killer = test.add(Team::red, {0, 0, 0});
  ZrvActor& helper = test.add(Team::red, {3, 0, 0});
  ZrvActor& victim = test.add(Team::blue, {0, 0, -5});
  victim.apply_loadout(GameLoadout{.armor = Armor::armor_light});
  // Light armour lets half of the 40 through: health goes from 100 to 80. The helper does this
  // damage first, so that the killer's blow finds somebody to credit with an assist.
  test.match.apply_damage(victim, 40, &helper, Cause::rifle);
  EXPECT_EQ(victim.armor, 30);
  EXPECT_EQ(victim.health, 80);
  test.match.apply_damage(victim, 500, &killer, Cause::sidearm);
  EXPECT_EQ(killer.kills, 1);
  EXPECT_EQ(killer.streak, 1);
  EXPECT_EQ(killer.rep, 100);
  EXPECT_EQ(helper.brox_assists, 1);
  EXPECT_EQ(test.match.red_score, 1);
  const KillEvent kill = test.take<KillEvent>().at(0);
  EXPECT_EQ(kill.killer, killer.actor_id);
  EXPECT_EQ(kill.victim, victim.actor_id);
}

TEST(Damage, AssistsLastTenSecondsAndOneLife) {
  TestMatch test;
  ZrvActor& killer = test.add(Team::red, {0, 0, 0});
  ZrvActor& early = test.add(Team::red, {3, 0, 0});
  ZrvActor& in_time = test.add(Team::red, {6, 0, 0});
  ZrvActor& reborn = test.add(Team::red, {9, 0, 0});
  ZrvActor& victim = test.add(Team::blue, {0, 0, -5});
  // This blow falls one tick before the other two. At the death it is 301 ticks old and theirs are
  // 300, so the last tick of the ten seconds still counts.
  test.match.apply_damage(victim, 10, &early, Cause::rifle);
  test.step();
  test.match.apply_damage(victim, 10, &in_time, Cause::rifle);
  test.match.apply_damage(victim, 10, &reborn, Cause::rifle);
  in_time.health = 0;
  in_time.death_tick = 200;  // dead, but not back yet
  // A new life_id stands for a return to the match: damage dealt in an earlier life earns no
  // assist, while a helper who is merely dead keeps his.
  ++reborn.life_id;
  test.step(300);
  test.match.apply_damage(victim, 500, &killer, Cause::rifle);
  EXPECT_EQ(early.brox_assists, 0);
  EXPECT_EQ(in_time.brox_assists, 1);
  EXPECT_EQ(reborn.brox_assists, 0);
}

TEST(Damage, WhatAHomieKillsCountsForHisOwner) {
  TestMatch test(Mode::ffa);
  ZrvActor& owner = test.add(Team::red, {0, 0, 0});
  ZrvActor& victim = test.add(Team::red, {5, 0, 0});
  ZrvActor& homie = *test.match.spawn_homie(owner, 0);
  // In this mode even actors of the same team are enemies, so hostility has to follow the owner
  // and not the team.
  EXPECT_FALSE(test.match.hostile(owner, homie));
  EXPECT_TRUE(test.match.hostile(victim, homie));
  test.match.apply_damage(victim, 500, &homie, Cause::rifle);
  EXPECT_EQ(homie.kills, 1);
  EXPECT_EQ(owner.kills, 1);
  EXPECT_EQ(owner.rep, 100);
  EXPECT_EQ(owner.streak, 0);
}

TEST(Damage, HomiesWhoFallBringTheirKillerOnly) {
  TestMatch test(Mode::tdm);
  ZrvActor& killer = test.add(Team::red, {0, 0, 0});
  ZrvActor& homie = *test.match.spawn_homie(test.add(Team::blue, {5, 0, 0}), 0);
  // Protection is taken away so that the blow counts on the first tick.
  homie.protection_until = 0;
  test.match.apply_damage(homie, 500, &killer, Cause::rifle);
  EXPECT_EQ(killer.kills, 1);
  EXPECT_EQ(killer.streak, 0);
  EXPECT_EQ(test.match.red_score, 0) << "whoever calls homies must not lose by it";
}

TEST(Damage, NobodyIsCreditedForAnEndOfHisOwn) {
  TestMatch test;
  ZrvActor& thrower = test.add(Team::red, {0, 0, 0});
  test.match.apply_damage(thrower, 500, &thrower, Cause::grenade);
  EXPECT_EQ(thrower.kills, 0);
  EXPECT_EQ(thrower.deaths, 1);
  // A killer of 0 means nobody, so no actor may have 0 for his id.
  EXPECT_EQ(test.take<KillEvent>().at(0).killer, 0);
}

}  // namespace
}  // namespace zrv
