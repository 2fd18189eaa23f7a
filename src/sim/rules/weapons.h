// What weapons, magazines and armour do, and the state machine of one carried weapon.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>

#include "base/table.h"
#include "sim/rules/gear.h"
#include "sim/rules/hands.h"

namespace zrv {

enum class Model : std::uint8_t {
  p_9mm,
  p_deagle,
  p_auto,
  r_ak,
  r_m4,
  r_scar,
  s_sawed,
  s_pump,
  s_auto,
  rpg,
  belt_mg,
  none
};
constexpr std::array<std::string_view, 12> names_of(Model) {
  return {"p_9mm",   "p_deagle", "p_auto", "r_ak", "r_m4",    "r_scar",
          "s_sawed", "s_pump",   "s_auto", "rpg",  "belt_mg", ""};
}

constexpr std::size_t rows_of(Model) {
  return static_cast<std::size_t>(Model::none);
}
static_assert(names_of(Model()).size() == rows_of(Model()) + 1);

struct ModelRow {
  Slot slot;
  std::string_view name;
  int damage;  // per pellet
  int pellets;
  int magazine;
  int interval_ticks;
  int reload_ticks;  // 0: cannot be reloaded
  double spread;     // half width, radians
  double range;
  double splash = 0.0;
  double speed_mult = 1.0;
};

struct MagRow {
  Slot slot;
  int capacity = 0;  // 0: capacity_mult applies
  double capacity_mult = 1.0;
  double reload_mult = 1.0;
  double speed_mult = 1.0;
};

struct ArmorRow {
  int points;
  double absorb;
  double speed_mult;
};

// One carried weapon: a value, copied freely.
struct WeaponState {
  Slot id = Slot::rifle;
  Model model = Model::r_ak;
  Mag mag = Mag::none;
  int ammo = 0;
  int reload_until_tick = 0;  // 0: no reload runs
  int next_fire_tick = 0;
  int shot_sequence = 0;

  bool operator==(const WeaponState&) const = default;
};

namespace ZrvRules {

// clang-format off
inline constexpr Table<Model, ModelRow> MODELS{{
    // slot         name               damage pellets magazine interval reload spread  range  splash
    {Slot::sidearm, "Nine",              20,    1,      12,      8,      42,  0.010,  40.0},
    {Slot::sidearm, "Desert Hawk",       42,    1,       7,     14,      54,  0.008,  50.0},
    {Slot::sidearm, "Machine Pistol",    13,    1,      20,      2,      48,  0.030,  30.0},
    {Slot::rifle,   "Block AK",          25,    1,      30,      3,      60,  0.014,  70.0},
    {Slot::rifle,   "M4 Carbine",        21,    1,      30,      2,      54,  0.009,  80.0},
    {Slot::rifle,   "Heavy SCAR",        34,    1,      20,      4,      66,  0.011,  85.0},
    {Slot::close,   "Sawed-Off",         16,    8,       2,     10,      54,  0.090,  14.0},
    {Slot::close,   "Pump Twelve",       14,    9,       6,     22,      72,  0.065,  20.0},
    {Slot::close,   "Auto Shotty",       11,    8,       8,      9,      78,  0.080,  16.0},
    {Slot::special, "RPG",              160,    1,       1,     30,       0,  0.000, 120.0,  4.0},
    {Slot::special, "Belt-Fed MG",       22,    1,     100,      2,     135,  0.026,  75.0},
}};
inline constexpr Table<Mag, MagRow> MAGS{{
    {.slot = Slot::sidearm, .capacity_mult = 1.5},
    {.slot = Slot::rifle,   .capacity_mult = 1.5},
    {.slot = Slot::sidearm, .reload_mult = 0.6},
    {.slot = Slot::rifle,   .reload_mult = 0.6},
    {.slot = Slot::sidearm, .capacity = 32, .reload_mult = 1.3, .speed_mult = 0.95},
    {.slot = Slot::rifle,   .capacity = 75, .reload_mult = 1.3, .speed_mult = 0.95},
}};
inline constexpr Table<Armor, ArmorRow> ARMOR{{
    // points absorb speed
    {  50,    0.50,  1.00},
    { 100,    0.65,  0.93},
    {   0,    0.50,  1.00},  // no vest: what was picked up absorbs too
}};
// clang-format on

inline constexpr Table<Slot, Model> DEFAULT_MODELS{{Model::p_9mm, Model::r_ak, Model::s_sawed, Model::rpg}};

constexpr const ModelRow& row(Model model) {
  return MODELS[model];
}
constexpr const ArmorRow& row(Armor armor) {
  return ARMOR[armor];
}

// The model when it fits the slot, else the slot's default.
Model model_for(Slot slot, Model model);
// The mod when it fits the slot, else none.
Mag mag_for(Slot slot, Mag mag);

WeaponState weapon(Slot id, Model model = Model::none, Mag mag = Mag::none);
// The model's row with the magazine mod worked in.
ModelRow stats(const WeaponState& state);
int capacity(const WeaponState& state);

WeaponState complete_reload(WeaponState state, int tick);
WeaponState begin_reload(WeaponState state, int tick);

struct FireResult {
  bool accepted = false;
  WeaponState state;
};
FireResult fire(WeaponState state, int tick);

// Two weapons take turns, at half the pause of one.
struct Turns {
  Hand hand = Hand::right;
  double next_tick = 0.0;  // half ticks occur
};
// The hand that fires; who can't leaves his turn to the other. Without `left` there are no turns.
std::optional<Hand> fire_hands(WeaponState& right, WeaponState* left, Turns& turns, int tick);

}  // namespace ZrvRules
}  // namespace zrv
