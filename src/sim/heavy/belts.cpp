/*
 * Looks after belt-fed guns, the health and armour that come with them, and armour lying on the
 * map. A gun from a spot or from the ground goes through give_belt; drop_belt takes it away and
 * may leave it lying. The flag `belt_bonus` keeps the bonus from being granted or taken back
 * twice.
 */
#include <algorithm>

#include "sim/heavy/combat.h"
#include "sim/heavy/spots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

using ZrvHeavy::ARMOR_PICKUP;
using ZrvHeavy::BELT;

}  // namespace

bool ZrvCombatSim::pick_up_belt(ZrvActor& actor) {
  const int spot =
      ZrvHeavy::take_spot(actor.position(), belt_spots, belt_ready_at, world.tick, BELT.respawn_ticks);
  if (spot >= 0) {
    give_belt(actor, ZrvRules::weapon(Slot::special, Model::belt_mg));
    emit(HeavyEvent::Action::belt, &actor, spot);
    return true;
  }
  // Takes the first in range, not the nearest. Whoever dropped it has to wait until `regrab`;
  // others may have it at once.
  const auto lying = std::ranges::find_if(dropped, [&](const DroppedBelt& belt) {
    return glm::distance(actor.position(), belt.position) < ZrvHeavy::PICKUP_RANGE &&
           !(belt.owner == actor.actor_id && world.tick < belt.regrab);
  });
  if (lying == dropped.end()) return false;
  // Copied before the erase, which ends the life of the entry.
  const WeaponState state = lying->weapon;
  dropped.erase(lying);
  give_belt(actor, state);
  emit(HeavyEvent::Action::belt, &actor, -1);
  return true;
}

void ZrvCombatSim::pickups(ZrvActor& actor) {
  if (!actor.alive() || actor.homie_owner > 0) return;
  if (!actor.carries_special() && pick_up_belt(actor)) return;
  const int cap = ZrvHeavy::armor_cap(actor);
  // Checked before take_spot, so that a fighter with full armour doesn't use up the spot.
  if (actor.armor >= cap) return;
  const int spot = ZrvHeavy::take_spot(actor.position(), armor_spots, armor_ready_at, world.tick,
                                       ARMOR_PICKUP.respawn_ticks);
  if (spot < 0) return;
  actor.armor = std::min(cap, actor.armor + ARMOR_PICKUP.points);
  emit(HeavyEvent::Action::armor, &actor, spot);
}

void ZrvCombatSim::give_belt(ZrvActor& actor, const WeaponState& state) {
  // The belt gun takes the place of another special weapon, which is gone, also when it was in the hand.
  actor.discard_special();
  actor.special = state;
  actor.select_weapon(SPECIAL_SLOT, world.tick);
  if (actor.belt_bonus) return;
  // Set before armor_cap is asked, which adds the bonus only with the flag on. Health 60 and
  // armour 20 become 85 and 70.
  actor.belt_bonus = true;
  actor.max_health = ZrvHeavy::MAX_HEALTH + BELT.bonus_health;
  actor.health = std::min(actor.max_health, actor.health + BELT.bonus_health);
  actor.armor = std::min(ZrvHeavy::armor_cap(actor), actor.armor + BELT.bonus_armor);
}

void ZrvCombatSim::drop_belt(ZrvActor& actor, bool place) {
  if (!ZrvHeavy::carrying_belt(actor)) return;
  // While the gun is in the hand, its current state is in `weapon`; otherwise it is in `special`.
  // It has to be read before discard_special.
  WeaponState state = actor.weapon.id == Slot::special ? actor.weapon : *actor.special;
  actor.discard_special();
  if (actor.dual_until > world.tick) actor.sync_offhand(world.tick);
  clear_belt_bonus(actor);
  if (!place) return;
  if (dropped.size() >= ZrvHeavy::MAX_DROPPED) dropped.erase(dropped.begin());
  // A reload under way doesn't pass to the next owner.
  state.reload_until_tick = 0;
  dropped.push_back({.position = actor.position() + UP * 0.05,
                     .weapon = state,
                     .owner = actor.actor_id,
                     .regrab = world.tick + BELT.regrab_ticks,
                     .expire = world.tick + BELT.drop_lifetime_ticks});
  emit(HeavyEvent::Action::drop, &actor, -1);
}

void ZrvCombatSim::clear_belt_bonus(ZrvActor& actor) {
  if (!actor.belt_bonus) return;
  actor.belt_bonus = false;
  actor.max_health = ZrvHeavy::MAX_HEALTH;
  // Health is only cut to the normal limit, while armour loses the full bonus: 120 and 70 become
  // 100 and 20, but health 90 stays.
  actor.health = std::min(actor.health, actor.max_health);
  actor.armor = std::max(0, actor.armor - BELT.bonus_armor);
}

}  // namespace zrv
