/*
 * Drives a car down a straight street, picks its lane and heading, and lets it shoot. Place and
 * phase follow from `start_tick` and the time alone, so a car in the list needs no update from
 * tick to tick. `plan_driveby` fills in the car once, and `fire_volley` works out where it is when
 * it fires.
 */
#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

using ZrvRules::DRIVEBY_CRUISE_SPEED;
using ZrvRules::DRIVEBY_ENTRY_SPEED;
using ZrvRules::DRIVEBY_INNER;
using ZrvRules::DRIVEBY_OUTER;

constexpr double ENTRY_WAY = DRIVEBY_OUTER - DRIVEBY_INNER;
constexpr double ENTRY_SECONDS = ENTRY_WAY / DRIVEBY_ENTRY_SPEED;
constexpr double CRUISE_WAY = 2 * DRIVEBY_INNER;
constexpr double CRUISE_SECONDS = CRUISE_WAY / DRIVEBY_CRUISE_SPEED;

constexpr double RUN_OVER_RANGE = 1.8;
constexpr int RUN_OVER_DAMAGE = 100;
constexpr double GUN_HEIGHT = 1.3;
constexpr double TARGET_HEIGHT = 1.2;

}  // namespace

// Across and along swap with the street's axis; `route_point` is the way back and must agree with
// both, or cars and homies land beside the street.
double ZrvMatch::lane_offset(const ZrvMapData& map, const Vec3& at) {
  return map.driveby_along_x ? at.z : at.x;
}
double ZrvMatch::along_route(const ZrvMapData& map, const Vec3& at) {
  return map.driveby_along_x ? at.x : at.z;
}
Vec3 ZrvMatch::route_point(const ZrvMapData& map, double lane, double along) {
  return map.driveby_along_x ? Vec3{along, 0.0, lane} : Vec3{lane, 0.0, along};
}

// Way covered after so many seconds, in three legs: in at entry speed, through the middle at
// cruise speed, out at entry speed again. Together they make twice `DRIVEBY_OUTER`. Times before
// the start give 0, and late ones stay at the far end.
double ZrvMatch::driveby_distance(double seconds) {
  if (seconds <= ENTRY_SECONDS) return std::max(0.0, DRIVEBY_ENTRY_SPEED * seconds);
  seconds -= ENTRY_SECONDS;
  if (seconds <= CRUISE_SECONDS) return ENTRY_WAY + DRIVEBY_CRUISE_SPEED * seconds;
  return std::min(2 * DRIVEBY_OUTER,
                  ENTRY_WAY + CRUISE_WAY + DRIVEBY_ENTRY_SPEED * (seconds - CRUISE_SECONDS));
}

Vec3 ZrvMatch::driveby_position(const ZrvMapData& map, const DrivebyCar& car, double at_tick) {
  const double distance = driveby_distance((at_tick - car.start_tick) / ZrvRules::HZ);
  // Shifts the way so that the middle of the street is 0: the car begins at `DRIVEBY_OUTER` on one
  // side and ends at the same distance on the other, with `direction` saying which.
  return route_point(map, car.lane, (distance - DRIVEBY_OUTER) * car.direction);
}

bool ZrvMatch::driveby_cruising(const DrivebyCar& car, double at_tick) {
  const double distance = driveby_distance((at_tick - car.start_tick) / ZrvRules::HZ);
  return std::abs(distance - DRIVEBY_OUTER) <= DRIVEBY_INNER;
}

DrivebyCar ZrvMatch::plan_driveby(const ZrvActor& caller, int starts) const {
  const ZrvMapData& map = arena.map();
  const CallInRow& rule = ZrvRules::row(CallIn::driveby);
  // Below any real score, so the first lane is taken even when no enemy is near. On a tie the
  // earlier lane stays.
  double best_score = -1.0;
  double lane = map.driveby_lanes[0];
  for (const double candidate : map.driveby_lanes) {
    double score = 0.0;
    for (const auto& actor : actors)
      if (actor->alive() && hostile(caller, *actor))
        score += std::max(0.0, rule.range - std::abs(lane_offset(map, actor->position()) - candidate));
    if (score <= best_score) continue;
    best_score = score;
    lane = candidate;
  }
  // Red drives in the positive direction on lanes at or below 0 and in the negative one above;
  // blue does the opposite.
  const double direction = (caller.team == Team::red) == (lane <= 0.0) ? 1.0 : -1.0;
  return {.id = call_sequence,
          .team = caller.team,
          .owner = caller.actor_id,
          .side = side(caller),
          .lane = lane,
          .direction = direction,
          .start_tick = starts,
          .end_tick = starts + rule.duration_ticks};
}

void ZrvMatch::fire_volley(const DrivebyCar& car) {
  const CallInRow& rule = ZrvRules::row(CallIn::driveby);
  const Vec3 at = driveby_position(arena.map(), car, tick);
  // Null when the caller has left. The car still does harm then, but nobody is credited.
  ZrvActor* owner = get_actor(car.owner);
  for (ZrvActor* actor : actor_list()) {
    if (!actor->alive() || car_friendly(car, *actor)) continue;
    const double distance = flat_distance(at, actor->position());
    // Being run over needs no line of sight, and it replaces the volley's damage instead of adding
    // to it.
    if (distance < RUN_OVER_RANGE) {
      apply_damage(*actor, RUN_OVER_DAMAGE, owner, Cause::driveby);
    } else if (distance < rule.range &&
               arena.visible_between(at + UP * GUN_HEIGHT, actor->position() + UP * TARGET_HEIGHT)) {
      apply_damage(*actor, rule.damage, owner, Cause::driveby);
    }
  }
}

}  // namespace zrv
