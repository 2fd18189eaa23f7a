#include <algorithm>

#include "sim/heavy/combat.h"
#include "sim/heavy/spots.h"
#include "sim/match/match.h"

namespace zrv {

HeavyState ZrvCombatSim::snapshot_state() const {
  HeavyState state;
  for (const Turret& turret : turrets) {
    const int heat = static_cast<int>(std::lround(turret.heat));
    state.h.push_back(turret.locked ? -std::max(1, heat) : heat);
    if (turret.spawned) state.x.push_back({snap_centi(turret.at), snap_milli(turret.yaw)});
  }
  state.b = ZrvHeavy::ready_spots(belt_ready_at, world.tick);
  state.a = ZrvHeavy::ready_spots(armor_ready_at, world.tick);
  for (const DroppedBelt& belt : dropped) state.d.push_back(snap_centi(belt.position));
  return state;
}

void ZrvCombatSim::apply_view(const HeavyState& state, int tick) {
  const std::size_t authored = world.arena.map().heavy.mounted_mg.size();
  while (turrets.size() > authored + state.x.size()) remove_turret(static_cast<int>(turrets.size()) - 1);
  for (std::size_t i = turrets.size() - authored; i < state.x.size(); ++i)
    add_turret(state.x[i].at, state.x[i].yaw, true);
  for (std::size_t i = 0; i < std::min(turrets.size(), state.h.size()); ++i) {
    turrets[i].heat = std::abs(state.h[i]);
    turrets[i].locked = state.h[i] < 0;
  }
  ZrvHeavy::show_ready_spots(belt_ready_at, state.b, tick);
  ZrvHeavy::show_ready_spots(armor_ready_at, state.a, tick);
  dropped.clear();
  for (const Vec3& at : state.d) dropped.push_back({.position = at});
}

void ZrvCombatSim::apply_actor_view(ZrvActor& actor, const ActorState& state) {
  actor.crouched = state.crouch > 0;
  actor.max_health = state.max_health;
  actor.cook_tick = state.cook.value_or(-1);
  actor.belt_bonus = state.max_health > ZrvHeavy::MAX_HEALTH;
  actor.armor_max = state.armor_max;
  const int index = state.mounted - 1;
  actor.mounted = index >= 0 && index < static_cast<int>(turrets.size()) ? index : -1;
  if (actor.mounted >= 0) {
    Turret& turret = turrets[static_cast<std::size_t>(index)];
    actor.mount_yaw = turret.yaw;
    actor.mount_at = turret.at;
    turret.occupant = actor.actor_id;
  }
  if (state.belt > 0 && state.weapon_id != Slot::special)
    actor.special = ZrvRules::weapon(Slot::special, Model::belt_mg);
}

}  // namespace zrv
