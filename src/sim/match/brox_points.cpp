/*
 * Counts kills and assists for attacks that pass direct(). damage() notes on the target when each
 * attacker last hit it and in which of the attacker's lives; defeated() credits the killer, then
 * pays assists from those notes and clears them. So damage() has to run before defeated() for a
 * helper to count.
 */
#include "sim/match/brox_points.h"

#include "sim/match/match.h"

namespace zrv::ZrvBroxPoints {

bool direct(const ZrvMatch& world, const ZrvActor* attacker, const ZrvActor& target, Cause cause) {
  return attacker && attacker->homie_owner == 0 && target.homie_owner == 0 &&
         world.hostile(*attacker, target) && points_eligible(cause);
}

void damage(const ZrvMatch& world, ZrvActor& target, const ZrvActor* attacker, Cause cause) {
  if (direct(world, attacker, target, cause))
    target.brox_damage[attacker->actor_id] = {world.tick, attacker->life_id};
}

void defeated(ZrvMatch& world, ZrvActor& target, ZrvActor* attacker, Cause cause) {
  if (direct(world, attacker, target, cause)) {
    ++attacker->brox_kills;
    for (const auto& [id, hit] : target.brox_damage) {
      ZrvActor* helper = world.get_actor(id);
      if (!helper || helper == attacker || helper->homie_owner > 0 || !world.hostile(*helper, target))
        continue;
      // A helper who has begun another life since the hit gets nothing; a hit exactly ASSIST_TICKS
      // old still counts.
      if (helper->life_id == hit.life && world.tick - hit.tick <= ZrvRules::ASSIST_TICKS)
        ++helper->brox_assists;
    }
  }
  target.brox_damage.clear();
}

BroxStats stats(const ZrvActor& actor) {
  return {.eligible_kills = actor.brox_kills,
          .assists = actor.brox_assists,
          .firefighters = actor.firefighter_defeats};
}

}  // namespace zrv::ZrvBroxPoints
