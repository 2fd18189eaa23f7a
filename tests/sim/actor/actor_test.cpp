#include "sim/actor/actor.h"

#include <gtest/gtest.h>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

TEST(Actor, AHolsteredWeaponReloadsOnItsOwn) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  actor.weapon.ammo = 3;
  actor.weapon = ZrvRules::begin_reload(actor.weapon, 10);
  ASSERT_TRUE(actor.select_weapon(0, 11));
  EXPECT_FALSE(actor.select_weapon(3, 12));
  actor.select_weapon(1, 69);
  EXPECT_EQ(actor.weapon.ammo, 3);
  actor.select_weapon(0, 69);
  actor.select_weapon(1, 70);
  EXPECT_EQ(actor.weapon.ammo, 30);
}

TEST(Actor, SpeedIsTheProductOfWhatItWearsAndHolds) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  actor.apply_loadout(GameLoadout{.mag_rifle = Mag::mag_drum_rifle, .armor = Armor::armor_heavy});
  EXPECT_DOUBLE_EQ(actor.speed_mult(), 0.93 * 0.95);
  actor.set_crouched(true);
  EXPECT_DOUBLE_EQ(actor.speed_mult(), 0.93 * 0.95 * 0.55);
  test.match.combat.give_belt(actor, ZrvRules::weapon(Slot::special, Model::belt_mg));
  EXPECT_DOUBLE_EQ(actor.speed_mult(), 0.93 * 0.55 * 0.55);
}

TEST(Actor, WalksSprintsAndJumpsAsFastAsTheRulesSay) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  const auto after_a_second = [&](bool sprint) {
    const double start = actor.position().z;
    for (int i = 0; i < 30; ++i) {
      Command command = test.command(actor);
      command.move_y = -1.0;
      command.sprint = sprint;
      test.act(actor, command);
    }
    return start - actor.position().z;
  };
  EXPECT_NEAR(after_a_second(false), 5.0, 0.02);
  EXPECT_NEAR(after_a_second(true), 7.5, 0.02);
  Command jump = test.command(actor);
  jump.jump = true;
  test.act(actor, jump);
  double top = 0.0;
  for (int i = 0; i < 20; ++i) {
    top = std::max(top, actor.position().y);
    test.step();
  }
  EXPECT_NEAR(top, 0.64, 0.01);
  EXPECT_TRUE(actor.grounded());
}

TEST(Actor, BoughtThingsAreSpentOnceAMatchFreeOnesComeBack) {
  TestMatch test;
  ZrvActor& actor = test.add(Team::red, {0, 0, 0});
  actor.apply_loadout(GameLoadout{}, {.grenade = 9, .medkit = 9, .hollow_points = 1});
  EXPECT_EQ(actor.grenades, 5);
  EXPECT_EQ(actor.medkits, 2);
  EXPECT_EQ(actor.damage_mult, 1.15);
  for (int i = 0; i < 3; ++i) {
    actor.next_grenade_tick = 0;
    ASSERT_TRUE(test.match.throw_grenade(actor));
  }
  actor.health = 40;
  ASSERT_TRUE(test.match.use_medkit(actor));
  EXPECT_EQ(actor.health, 90);
  EXPECT_FALSE(test.match.use_medkit(actor)) << "one after the other";
  actor.health = 100;
  actor.next_medkit_tick = 0;
  EXPECT_FALSE(test.match.use_medkit(actor));  // not wasted on the healthy
  actor.refill_life();
  EXPECT_EQ(actor.grenades, 4);
  EXPECT_EQ(actor.medkits, 1);
}

}  // namespace
}  // namespace zrv
