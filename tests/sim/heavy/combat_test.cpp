#include <gtest/gtest.h>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

// The yard's gun stands at (0, 0, -20) and looks to -z.
struct Gunner : testing::Test {
  TestMatch test;
  ZrvActor& gunner = test.add(Team::red, {0, 0, -18});

  void press_interact() {
    test.step(8);
    Command command = test.command(gunner);
    command.interact = true;
    test.act(gunner, command);
  }
};

TEST_F(Gunner, SitsBehindTheGunAndFiresUntilItIsHot) {
  press_interact();
  ASSERT_EQ(gunner.mounted, 0);
  EXPECT_EQ(gunner.position(), (Vec3{0, 0, -19.1}));
  ZrvActor& enemy = test.add(Team::blue, {0, 0, -35});
  enemy.max_health = enemy.health = 100000;
  test.look_at(gunner, {0, 1, -35});
  int shots = 0;
  while (!test.match.combat.turrets[0].locked && shots < 1000) {
    Command fire = test.command(gunner);
    fire.fire = true;
    test.act(gunner, fire);
    shots += static_cast<int>(test.take<ShotEvent>().size());
  }
  EXPECT_NEAR(shots, 82, 2);  // 4 of heat a shot, 0.8 lost a tick, 198 at most
  EXPECT_LT(enemy.health, 100000 - 30 * 60);
  const int health = enemy.health;
  Command fire = test.command(gunner);
  fire.fire = true;
  test.act(gunner, fire);
  EXPECT_EQ(enemy.health, health);
  test.step(60);
  EXPECT_FALSE(test.match.combat.turrets[0].locked);
}

TEST_F(Gunner, ShieldAndPlateProtectFromTheFront) {
  press_interact();
  EXPECT_EQ(test.match.combat.shielded(gunner, {0, 1, -40}, 30), 5);
  EXPECT_EQ(test.match.combat.shielded(gunner, {0, 1, 10}, 30), 30);
  ZrvActor& enemy = test.add(Team::blue, {0, 0, -30});
  test.step();
  test.look_at(enemy, {0, 0.9, -20.35});
  Command fire = test.command(enemy);
  fire.fire = fire.aim = true;
  test.act(enemy, fire);
  EXPECT_EQ(gunner.health, 100);
}

TEST_F(Gunner, ShotStopsAtAWallBeforeTheMuzzle) {
  press_interact();
  ZrvActor& enemy = test.add(Team::blue, {0, 0, -25});
  test.wall({0, 1.5, -20.8}, {4, 3, 0.2});
  test.step();
  test.look_at(gunner, {0, 1, -25});
  Command fire = test.command(gunner);
  fire.fire = true;
  test.act(gunner, fire);
  EXPECT_EQ(enemy.health, 100);
  EXPECT_GT(test.take<ShotEvent>().at(0).impact.z, -20.8);
}

TEST(Belt, GivesStrengthAndTakesItBack) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {10, 0, -20});
  actor.health = 90;
  test.step();
  EXPECT_EQ(actor.weapon.model, Model::belt_mg);
  EXPECT_EQ(actor.health, 115);
  EXPECT_EQ(actor.armor, 50);
  actor.weapon.ammo = 33;
  test.match.combat.drop_belt(actor, true);
  EXPECT_EQ(actor.health, 100);
  EXPECT_EQ(actor.armor, 0);
  test.step(59);
  EXPECT_FALSE(actor.special);  // his own belt stays down for two seconds
  test.step(2);
  EXPECT_EQ(actor.weapon.model, Model::belt_mg);
  EXPECT_EQ(actor.weapon.ammo, 33);
}

TEST(Belt, CantBeDroppedToFireSooner) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 10});
  actor.apply_loadout(GameLoadout{.close = Model::s_pump});
  Command fire = test.command(actor);
  fire.weapon_slot = static_cast<int>(Slot::close);
  fire.fire = true;
  test.act(actor, fire);
  test.match.combat.give_belt(actor, ZrvRules::weapon(Slot::special, Model::belt_mg));
  test.match.combat.drop_belt(actor, true);
  EXPECT_EQ(actor.next_shot_tick, test.match.tick + 22);
}

TEST_F(Gunner, LeavesTheGunAsABotWhenHurtAndStaysAway) {
  press_interact();
  gunner.is_bot = true;
  test.step(20);
  EXPECT_EQ(gunner.mounted, 0);
  gunner.health = 34;
  test.step(2);
  EXPECT_EQ(gunner.mounted, -1);
  EXPECT_GE(gunner.next_mount_tick, test.match.tick + 598);
}

TEST_F(Gunner, KeepsHisGunWhenOneBeforeItIsRemoved) {
  ZrvCombatSim& combat = test.match.combat;
  combat.add_turret({20, 0, 0}, 0.0, true);
  const int own = combat.add_turret({25, 0, 0}, 0.0, true);
  ASSERT_TRUE(combat.mount(gunner, own));
  combat.remove_turret(1);
  EXPECT_EQ(gunner.mounted, 1);
  test.step();
  EXPECT_EQ(combat.turrets[1].occupant, gunner.actor_id);
  EXPECT_EQ(gunner.position(), (Vec3{25, 0, 0.9}));
}

TEST(Belt, LiesForOthersAtMostFourAtATime) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 10});
  for (int i = 0; i < 5; ++i) {
    actor.place({-20.0 + 5 * i, 0, 10}, Vec3{0.0}, true);
    test.match.combat.give_belt(actor, ZrvRules::weapon(Slot::special, Model::belt_mg));
    test.match.combat.drop_belt(actor, true);
  }
  ASSERT_EQ(test.match.combat.dropped.size(), 4u);
  EXPECT_EQ(test.match.combat.dropped[0].position.x, -15.0);
  ZrvActor& enemy = test.add(Team::blue, {1, 0, 10});
  test.step();
  EXPECT_EQ(enemy.weapon.model, Model::belt_mg);
  EXPECT_FALSE(actor.special);
  actor.place({0, 0, -10}, Vec3{0.0}, true);
  test.step(898);
  EXPECT_EQ(test.match.combat.dropped.size(), 3u);
  test.step();
  EXPECT_TRUE(test.match.combat.dropped.empty());
}

TEST(Belt, FallsWithItsCarrierBeforeTheKillIsTold) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {10, 0, -20});
  test.step();
  actor.cook_tick = test.match.tick;
  test.take_events();
  test.match.apply_damage(actor, 1000, nullptr, Cause::barrel);
  std::vector<std::string> kinds;
  for (const ConfirmedEvent& event : test.take_events()) kinds.emplace_back(event.kind());
  EXPECT_EQ(kinds, (std::vector<std::string>{"throw", "heavy", "kill"}));
  EXPECT_EQ(test.match.combat.dropped.size(), 1u);
}

TEST(Arsenal, EquipsInPracticeOnly) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 10});
  for (const char* id : {"belt_mg", "rpg", "s_pump", "armor_heavy", "mounted_mg", "mounted_mg", "mounted_mg"})
    EXPECT_TRUE(test.match.spawn_weapon(id)) << id;
  EXPECT_EQ(test.match.combat.turrets.size(), 3u);
  EXPECT_EQ(actor.mounted, 2);
  EXPECT_EQ(actor.armor, 100);
  EXPECT_FALSE(test.match.spawn_weapon("bazooka"));
  ZrvMatch server(test_content(), {.server = true});
  server.spawn_human("x", Team::red);
  EXPECT_FALSE(server.spawn_weapon("rpg"));
}

}  // namespace
}  // namespace zrv
