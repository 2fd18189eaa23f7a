/*
 * Works out rockets and blasts. `fire_rocket` finds at once what the rocket meets first, deals the
 * direct hit and then calls `explode` just short of that place, so whoever was hit directly can
 * take the splash as well. `explode` hurts fighters within reach and in sight, and then hands the
 * blast on to the environment.
 */
#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double BODY_MIDDLE = 0.9;
constexpr double LEAST_SHARE = 0.15;
constexpr double OWN_SHARE = 0.5;
constexpr double ROCKET_BACK = 0.3;  // the blast starts before the wall, not in it
constexpr double SPLASH_SHARE = 0.7;

}  // namespace

void ZrvMatch::explode(const Vec3& centre, double radius, int damage, ZrvActor* owner, Side owner_side,
                       Cause cause) {
  ++explosion_sequence;
  emit(ExplosionEvent{cause, snap_centi(centre), owner ? owner->actor_id : 0});
  for (ZrvActor* actor : actor_list()) {
    // The owner can hurt himself but not his side. `owner_side` comes separately, so allies are
    // spared even when the owner is null.
    if (!actor->alive() || (actor != owner && side(*actor) == owner_side)) continue;
    const Vec3 middle = actor->position() + UP * BODY_MIDDLE;
    const double distance = glm::distance(middle, centre);
    if (distance > radius || !arena.visible_between(centre + UP * 0.25, middle + UP * 0.3)) continue;
    // Falls off with distance, but never below 0.15 within the radius. At radius 5, a distance of
    // 2 gives 0.6, or 0.3 for the owner; at 4.75, the 0.05 is raised to 0.15.
    const double share =
        std::clamp(1.0 - distance / radius, LEAST_SHARE, 1.0) * (actor == owner ? OWN_SHARE : 1.0);
    const int amount = static_cast<int>(std::lround(damage * share));
    apply_damage(*actor, combat.shielded(*actor, centre, amount), owner, cause);
  }
  environment_sim.blast(centre, radius, damage, owner, cause);
}

void ZrvMatch::fire_rocket(ZrvActor& actor, const Vec3& origin, int view_tick, Hand hand) {
  const ModelRow& rocket = ZrvRules::row(Model::rpg);
  const Vec3 direction = aim_direction(actor.yaw, actor.pitch);
  const auto wall = arena.world().ray(origin, origin + direction * rocket.range, SHOT_MASK);
  // Starts at the wall, or at full range without one, so only fighters in front of it can become
  // the target.
  double nearest = wall ? wall->distance : rocket.range;
  ZrvActor* target = nullptr;
  for (const auto& other : actors) {
    // Enemies are met where they stood at `view_tick`; those with no known place at that tick are
    // passed over.
    const auto then = past_position(*other, view_tick);
    if (!other->alive() || !hostile(actor, *other) || !then) continue;
    const double distance = ray_capsule_distance(origin, direction, *then);
    if (distance >= nearest) continue;
    target = other.get();
    nearest = distance;
  }
  const Vec3 impact = origin + direction * nearest;
  emit(RocketEvent{actor.actor_id, hand, snap_centi(origin), snap_centi(impact)});
  if (target) {
    apply_damage(*target, combat.shielded(*target, origin, rocket.damage), &actor, Cause::rpg);
  } else if (wall) {
    environment_sim.hit(wall->environment_kind, wall->environment_id, rocket.damage, &actor, Cause::rpg);
  }
  explode(impact - direction * ROCKET_BACK, rocket.splash,
          static_cast<int>(std::lround(rocket.damage * SPLASH_SHARE)), &actor, side(actor), Cause::rpg);
}

}  // namespace zrv
