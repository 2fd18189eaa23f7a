#include "sim/rules/weapons.h"

#include "base/table.h"

#include <cmath>

namespace zrv::ZrvRules {

Model model_for(Slot slot, Model model) {
  if (model != Model::none && row(model).slot == slot) return model;
  return DEFAULT_MODELS[slot];
}

Mag mag_for(Slot slot, Mag mag) {
  return mag != Mag::none && MAGS[mag].slot == slot ? mag : Mag::none;
}

WeaponState weapon(Slot id, Model model, Mag mag) {
  WeaponState state{.id = id, .model = model_for(id, model), .mag = mag_for(id, mag)};
  state.ammo = capacity(state);
  return state;
}

ModelRow stats(const WeaponState& state) {
  ModelRow result = row(model_for(state.id, state.model));
  const Mag fitted = mag_for(state.id, state.mag);
  if (fitted == Mag::none) return result;
  const MagRow& mag = MAGS[fitted];
  result.magazine =
      mag.capacity > 0 ? mag.capacity : static_cast<int>(std::lround(result.magazine * mag.capacity_mult));
  result.reload_ticks = static_cast<int>(std::lround(result.reload_ticks * mag.reload_mult));
  result.speed_mult = mag.speed_mult;
  return result;
}

int capacity(const WeaponState& state) {
  return stats(state).magazine;
}

WeaponState complete_reload(WeaponState state, int tick) {
  if (state.reload_until_tick > 0 && tick >= state.reload_until_tick) {
    state.ammo = capacity(state);
    state.reload_until_tick = 0;
  }
  return state;
}

WeaponState begin_reload(WeaponState state, int tick) {
  state = complete_reload(state, tick);
  const ModelRow row = stats(state);
  if (row.reload_ticks > 0 && state.reload_until_tick == 0 && state.ammo < row.magazine)
    state.reload_until_tick = tick + row.reload_ticks;
  return state;
}

FireResult fire(WeaponState state, int tick) {
  state = complete_reload(state, tick);
  if (state.ammo <= 0 || tick < state.next_fire_tick || state.reload_until_tick > 0) return {false, state};
  --state.ammo;
  state.next_fire_tick = tick + stats(state).interval_ticks;
  ++state.shot_sequence;
  return {true, state};
}

std::optional<Hand> fire_hands(WeaponState& right, WeaponState* left, Turns& turns, int tick) {
  const auto fires = [&](WeaponState& held) {
    const FireResult result = fire(held, tick);
    held = result.state;
    return result.accepted;
  };
  if (!left) return fires(right) ? std::optional(Hand::right) : std::nullopt;
  if (tick < turns.next_tick) return std::nullopt;
  const Hand first = turns.hand;
  for (const Hand hand : {first, other(first)}) {
    WeaponState& held = hand == Hand::right ? right : *left;
    if (!fires(held)) continue;
    const double half = stats(held).interval_ticks / 2.0;
    turns.next_tick = (tick - turns.next_tick < half ? turns.next_tick : tick) + half;
    turns.hand = other(hand);
    return hand;
  }
  return std::nullopt;
}

}  // namespace zrv::ZrvRules
