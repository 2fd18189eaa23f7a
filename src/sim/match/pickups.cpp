#include <algorithm>

#include "sim/heavy/spots.h"
#include "sim/match/match.h"

namespace zrv {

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
  if (!actor.alive() || actor.homie_owner > 0 || actor.carries_special()) return;
  const int spot = ZrvHeavy::take_spot(actor.position(), arena.map().rpg_spots, rpg_available_at, tick,
                                       ZrvRules::RPG_RESPAWN_TICKS);
  if (spot < 0) return;
  actor.special = ZrvRules::weapon(Slot::special, Model::rpg);
  actor.select_weapon(SPECIAL_SLOT, tick);
  emit(PickupEvent{PickupEvent::Item::rpg, actor.actor_id, spot});
}

std::vector<int> ZrvMatch::rpg_spots_ready() const {
  return ZrvHeavy::ready_spots(rpg_available_at, tick);
}

bool ZrvMatch::spawn_weapon(std::string_view id, ZrvActor* actor) {
  if (!actor) {
    const auto human = std::ranges::find_if(actors, [](const auto& a) { return !a->is_bot; });
    if (human != actors.end()) actor = human->get();
  }
  return combat.spawn_weapon(id, actor);
}

}  // namespace zrv
