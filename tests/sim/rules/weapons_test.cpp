/*
 * Checks a weapon's life as a chain of values: weapon() builds a state, and fire() and
 * begin_reload() each take a state and a tick and hand back the next. Nothing changes in place, so
 * a test has to carry the returned state on, or the shot or reload is lost.
 */
#include "sim/rules/weapons.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

using namespace ZrvRules;

TEST(Weapons, MagazinesChangeRoundsAndReloads) {
  // A taped magazine keeps the 12 rounds of p_9mm but cuts its reload from 42 ticks to 25. A
  // choice that doesn't fit is replaced, not refused: a rifle magazine leaves the pistol at its
  // plain 12 and 42.
  const struct {
    Slot slot;
    Model model;
    Mag mag;
    int rounds, reload_ticks;
  } cases[] = {
      {Slot::sidearm, Model::p_9mm, Mag::none, 12, 42},
      {Slot::sidearm, Model::p_9mm, Mag::mag_taped_pistol, 12, 25},
      {Slot::sidearm, Model::p_deagle, Mag::mag_ext_pistol, 11, 54},
      {Slot::sidearm, Model::p_deagle, Mag::mag_taped_pistol, 7, 32},
      {Slot::sidearm, Model::p_deagle, Mag::mag_drum_pistol, 32, 70},
      {Slot::rifle, Model::r_m4, Mag::mag_ext_rifle, 45, 54},
      {Slot::rifle, Model::r_scar, Mag::mag_taped_rifle, 20, 40},
      {Slot::rifle, Model::r_scar, Mag::mag_drum_rifle, 75, 86},
      {Slot::sidearm, Model::p_9mm, Mag::mag_ext_rifle, 12, 42},  // fits no sidearm
      {Slot::rifle, Model::p_9mm, Mag::none, 30, 60},             // no rifle: the default one
      {Slot::special, Model::none, Mag::none, 1, 0},
  };
  for (const auto& row : cases) {
    const WeaponState state = weapon(row.slot, row.model, row.mag);
    EXPECT_EQ(state.ammo, row.rounds) << text(row.model) << text(row.mag);
    EXPECT_EQ(stats(state).reload_ticks, row.reload_ticks) << text(row.model) << text(row.mag);
  }
}

TEST(Weapons, FireInTheirRhythmUntilTheyAreEmpty) {
  WeaponState state = weapon(Slot::close);  // two rounds, ten ticks apart
  // Tick 14 is nine after the first shot, one too early. At 25 the wait is over, but no round is
  // left.
  const struct {
    int tick;
    bool accepted;
    int left;
  } cases[] = {{5, true, 1}, {14, false, 1}, {15, true, 0}, {25, false, 0}};
  for (const auto& row : cases) {
    const FireResult result = fire(state, row.tick);
    EXPECT_EQ(result.accepted, row.accepted) << row.tick;
    EXPECT_EQ(result.state.ammo, row.left) << row.tick;
    state = result.state;
  }
  // Refused shots don't count.
  EXPECT_EQ(state.shot_sequence, 2);
}

TEST(Weapons, ReloadOnceAndThenFire) {
  WeaponState state = weapon(Slot::rifle);
  EXPECT_EQ(begin_reload(state, 10), state) << "full";
  // Started at 40, the reload takes 60 ticks. Asking again at 60 must not move its end to 120.
  state = begin_reload(fire(state, 10).state, 40);
  EXPECT_EQ(state.reload_until_tick, 100);
  EXPECT_EQ(begin_reload(state, 60).reload_until_tick, 100) << "runs already";
  EXPECT_FALSE(fire(state, 99).accepted);
  // No call finishes the reload: the first shot at its end tick finds a full magazine and takes
  // one round from it.
  const FireResult result = fire(state, 100);
  EXPECT_TRUE(result.accepted);
  EXPECT_EQ(result.state.ammo, capacity(state) - 1);

  const WeaponState rpg = fire(weapon(Slot::special), 10).state;
  EXPECT_EQ(begin_reload(rpg, 50), rpg) << "can't be reloaded";
}

}  // namespace
}  // namespace zrv
