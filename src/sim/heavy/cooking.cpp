/*
 * Takes a fighter's turn with mounted guns, grenades and pickups, and puts that state in order on
 * death and respawn.
 */
#include <algorithm>

#include "sim/heavy/combat.h"
#include "sim/match/match.h"

namespace zrv {

void ZrvCombatSim::actor_command(ZrvActor& actor, const Command& command, bool active) {
  // The latch makes a held key count once. It is updated even when the cooldown refuses the press,
  // so the key must be let go and pressed again.
  if (command.interact && !actor.interact_latch && world.tick >= actor.next_interact_tick) {
    actor.next_interact_tick = world.tick + ZrvHeavy::INTERACT_COOLDOWN_TICKS;
    interact_press(actor);
  }
  actor.interact_latch = command.interact;
  if (const auto cooked = actor.cook(command.grenade && active, world.tick))
    world.throw_grenade(actor, *cooked);
  if (active) pickups(actor);
}

std::string_view ZrvCombatSim::prompt_for(const ZrvActor* actor) const {
  if (!actor || !actor->alive()) return "";
  if (actor->mounted >= 0) return "dismount";
  if (free_turret_near(*actor) >= 0) return "mount";
  return ZrvHeavy::carrying_belt(*actor) ? "drop" : "";
}

void ZrvCombatSim::on_death(ZrvActor& actor) {
  if (actor.mounted >= 0) dismount(actor);
  if (actor.cook_tick >= 0) {
    // Capped at the fuse, so the time left can't fall below zero.
    const int cooked = std::min(world.tick - actor.cook_tick, ZrvRules::GRENADE_FUSE_TICKS);
    actor.cook_tick = -1;
    world.throw_grenade(actor, cooked, true);
  }
  drop_belt(actor, true);
  // Does nothing after a drop that cleared the bonus; it matters for a fighter who has the bonus
  // without the gun.
  clear_belt_bonus(actor);
  actor.crouched = false;
}

void ZrvCombatSim::on_respawn(ZrvActor& actor) {
  actor.mounted = -1;
  actor.crouched = false;
  actor.cook_tick = -1;
  actor.grenade_latch = false;
  actor.belt_bonus = false;
  actor.max_health = ZrvHeavy::MAX_HEALTH;
}

}  // namespace zrv
