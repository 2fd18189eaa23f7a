/*
 * Hands out running shoes and dual wield from the map's spots and ends them when their time is up.
 * Effects are kept on the fighter as the tick at which they end, so step only compares them with
 * the clock. A received state goes through apply_actor_view, which sets the same fields directly.
 */
#include "sim/hazards/powerups.h"

#include "sim/match/match.h"

namespace zrv {

void ZrvPowerupSim::build() {
  spots = world.arena.map().powerups;
  // One bit for each spot, by index: 5 means that spots 0 and 2 are taken. It must be cleared
  // together with the spots.
  taken_mask = 0;
}

bool ZrvPowerupSim::check_actor(ZrvActor& fighter) {
  if (!fighter.alive() || fighter.homie_owner > 0 || fighter.mounted >= 0 || world.phase != Phase::active)
    return false;
  for (int i = 0; i < static_cast<int>(spots.size()); ++i) {
    const PowerupSpot& spot = spots[static_cast<std::size_t>(i)];
    const bool shoes = spot.kind == Powerup::shoes;
    // A fighter who still has the effect leaves the spot for others.
    if ((taken_mask & (1 << i)) != 0 || (shoes ? fighter.shoes_until : fighter.dual_until) > world.tick)
      continue;
    if (glm::distance(fighter.position(), spot.at) > RANGE) continue;
    if (!world.arena.visible_between(fighter.position() + UP * 0.8, spot.at + UP * 0.35)) continue;
    taken_mask |= 1 << i;
    if (shoes) {
      fighter.shoes_until = world.tick + DURATION_TICKS;
      fighter.lace_until = world.tick + LACE_TICKS;
    } else {
      fighter.begin_dual(world.tick);
    }
    world.emit(PickupEvent{shoes ? PickupEvent::Item::shoes : PickupEvent::Item::dual, fighter.actor_id, i});
    return true;
  }
  return false;
}

void ZrvPowerupSim::step() {
  for (const auto& fighter : world.actors) {
    if (fighter->shoes_until <= world.tick) fighter->shoes_until = 0;
    // The test against 0 keeps end_dual away from fighters who have no second gun.
    if (fighter->dual_until != 0 && fighter->dual_until <= world.tick) fighter->end_dual();
    const bool reloading = fighter->weapon.reload_until_tick > world.tick ||
                           (fighter->offhand && fighter->offhand->reload_until_tick > world.tick);
    // A reload in either hand ends the lacing for good; it isn't taken up again afterwards.
    if (fighter->lace_until <= world.tick || reloading) fighter->lace_until = 0;
  }
}

void ZrvPowerupSim::apply_actor_view(ZrvActor& fighter, const ActorState& state, int tick) {
  fighter.shoes_until = state.shoes_until;
  fighter.lace_until = state.lace_until;
  fighter.shot_hand = state.shot_hand;
  fighter.dual_until = state.dual_until;
  if (state.dual_until <= tick) {
    fighter.end_dual();
    return;
  }
  const WeaponState& held = fighter.weapon;
  auto& offhand = fighter.offhand;
  // Copied from the main hand only when the gun differs. Ammo and reload are set below in any
  // case, as each hand has its own.
  if (!offhand || offhand->id != held.id || offhand->model != held.model || offhand->mag != held.mag)
    offhand = held;
  offhand->ammo = state.offhand_ammo.value_or(0);
  offhand->reload_until_tick = state.offhand_reload_until;
  fighter.offhand_inventory[static_cast<std::size_t>(held.id)] = offhand;
}

}  // namespace zrv
