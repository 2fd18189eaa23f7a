/*
 * Loads the point rewards and counts what earns them during a match. Each hit that passes direct
 * is noted on the target by damage; defeated later turns those notes into one kill and any
 * assists, then clears them. stats copies the counters out for the roster.
 */
#include "sim/rules/brox_points.h"

#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "sim/match/match.h"

namespace zrv {

BroxRewards BroxRewards::load(const Resources& resources) {
  BroxRewards result;
  const std::optional<Json> file = resources.read_json("Content/brox-points.json");
  // Points into file, which must therefore outlive every read below.
  const Json* rewards =
      file && file->is_object() && file->contains("rewards") ? &(*file)["rewards"] : nullptr;
  if (!rewards || !rewards->is_object()) {
    log_error("Missing Brox Points rewards");
    return result;
  }
  const auto read = [&](const char* key, int& out) {
    const auto at = rewards->find(key);
    // A missing or unfit value leaves the default in place.
    const auto value = at == rewards->end() ? std::nullopt : ZrvRules::whole(*at, 0, INT32_MAX);
    if (value) out = static_cast<int>(*value);
  };
  read("kill", result.kill);
  read("assist", result.assist);
  read("capture", result.capture);
  read("firefighter", result.firefighter);
  if (result.firefighter != FIREFIGHTER) {
    log_error("Refused Brox Points reward for a firefighter");
    result.firefighter = FIREFIGHTER;
  }
  return result;
}

namespace ZrvBroxPoints {

bool direct(const ZrvMatch& world, const ZrvActor* attacker, const ZrvActor& target, Cause cause) {
  // The null test must come first, since the rest looks into the attacker.
  return attacker && attacker->homie_owner == 0 && target.homie_owner == 0 &&
         world.hostile(*attacker, target) && points_eligible(cause);
}

void damage(const ZrvMatch& world, ZrvActor& target, const ZrvActor* attacker, Cause cause) {
  // One entry per attacker: a newer hit replaces the older and renews its time.
  if (direct(world, attacker, target, cause))
    target.brox_damage[attacker->actor_id] = {world.tick, attacker->life_id};
}

void defeated(ZrvMatch& world, ZrvActor& target, ZrvActor* attacker, Cause cause) {
  // Assists hang on the kill: if the final blow does not count, helpers get nothing either.
  if (direct(world, attacker, target, cause)) {
    ++attacker->brox_kills;
    for (const auto& [id, hit] : target.brox_damage) {
      ZrvActor* helper = world.get_actor(id);
      if (!helper || helper == attacker || helper->homie_owner > 0 || !world.hostile(*helper, target))
        continue;
      // A helper who has begun a new life since the hit gets no assist. A hit exactly ASSIST_TICKS
      // old still counts.
      if (helper->life_id == hit.life && world.tick - hit.tick <= ZrvRules::ASSIST_TICKS)
        ++helper->brox_assists;
    }
  }
  // Cleared whatever the cause, so old hits can't give assists in the target's next life.
  target.brox_damage.clear();
}

BroxStats stats(const ZrvActor& actor) {
  return {.eligible_kills = actor.brox_kills,
          .assists = actor.brox_assists,
          .firefighters = actor.firefighter_defeats};
}

}  // namespace ZrvBroxPoints
}  // namespace zrv
