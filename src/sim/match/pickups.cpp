#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double RPG_RANGE = 1.3;

}  // namespace

bool ZrvMatch::use_medkit(ZrvActor& actor) {
  if (!actor.alive() || actor.health >= actor.max_health || actor.medkits <= 0 ||
      tick < actor.next_medkit_tick)
    return false;
  --actor.medkits;
  ++actor.used.medkit;
  actor.next_medkit_tick = tick + ZrvRules::MEDKIT_COOLDOWN_TICKS;
  actor.health = std::min(actor.max_health, actor.health + ZrvRules::MEDKIT_HEAL);
  return true;
}

void ZrvMatch::check_rpg_pickup(ZrvActor& actor) {
  if (!actor.alive() || actor.homie_owner > 0 || actor.special || actor.weapon.id == Slot::special) return;
  for (std::size_t i = 0; i < rpg_available_at.size(); ++i) {
    if (tick < rpg_available_at[i]) continue;
    if (glm::distance(actor.position(), arena.map().rpg_spots[i]) >= RPG_RANGE) continue;
    rpg_available_at[i] = tick + ZrvRules::RPG_RESPAWN_TICKS;
    actor.special = ZrvRules::weapon(Slot::special, Model::rpg);
    actor.select_weapon(SPECIAL_SLOT, tick);
    emit(PickupEvent{PickupEvent::Item::rpg, actor.actor_id, static_cast<int>(i)});
    return;
  }
}

std::vector<int> ZrvMatch::rpg_spots_ready() const {
  std::vector<int> ready;
  for (int i = 0; i < static_cast<int>(rpg_available_at.size()); ++i)
    if (tick >= rpg_available_at[static_cast<std::size_t>(i)]) ready.push_back(i);
  return ready;
}

bool ZrvMatch::spawn_weapon(std::string_view id, ZrvActor* actor) {
  if (!actor) {
    const auto human = std::ranges::find_if(actors, [](const auto& a) { return !a->is_bot; });
    if (human != actors.end()) actor = human->get();
  }
  return combat.spawn_weapon(id, actor);
}

}  // namespace zrv
