#include <algorithm>
#include <limits>

#include "base/random.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double CAPSULE_RADIUS = 0.35;
constexpr double CAPSULE_BOTTOM = 0.35;
constexpr double HAND_OFFSET = 0.22;  // sideways, while a weapon is in each hand

double spread_scale(const ZrvActor& actor, const Command& command) {
  const double view = actor.view_mode == ViewMode::third_person ? ZrvRules::THIRD_PERSON_SPREAD
                      : command.aim                             ? ZrvRules::AIM_SPREAD
                                                                : 1.0;
  return view * (actor.crouched ? ZrvHeavy::CROUCH.spread_mult : 1.0);
}

}  // namespace

const ZrvMatch::PastActor* ZrvMatch::past(const ZrvActor& actor, int at_tick) const {
  if (!in_history(at_tick)) return nullptr;
  const PastTick& then = history_[static_cast<std::size_t>(at_tick) % history_.size()];
  for (int i = 0; i < then.count; ++i)
    if (const PastActor& entry = then.actors[static_cast<std::size_t>(i)]; entry.actor_id == actor.actor_id)
      return &entry;
  return nullptr;
}

std::optional<Vec3> ZrvMatch::past_position(const ZrvActor& actor, int at_tick) const {
  const PastActor* entry = past(actor, at_tick);
  return entry ? std::optional(entry->position) : std::nullopt;
}

std::uint64_t ZrvMatch::shot_seed(const ZrvActor& actor) const {
  return static_cast<std::uint64_t>(seed_value) + static_cast<std::uint64_t>(actor.actor_id) * 100000 +
         static_cast<std::uint64_t>(actor.shot_sequence);
}

// The muzzle of the hand that fires; a wall beside the shooter keeps it before the chest.
Vec3 ZrvMatch::muzzle(const ZrvActor& actor, const FiredShot& shot) const {
  const Vec3 feet = past_position(actor, tick).value_or(actor.position());
  const Vec3 chest = feet + UP * ZrvHeavy::shot_height(actor.crouched);
  if (!shot.dual) return chest;
  const Vec3 hand =
      chest + turned({shot.hand == Hand::right ? HAND_OFFSET : -HAND_OFFSET, 0.0, 0.0}, actor.yaw);
  return arena.world().blocked(chest, hand, SHOT_MASK) ? chest : hand;
}

void ZrvMatch::shoot(ZrvActor& actor, const Command& command) {
  if (command.sprint || !actor.alive()) return;
  if (!actor.dual_active(tick) && tick < actor.next_shot_tick) return;
  const int command_tick = static_cast<int>(command.tick);
  if (command_tick > tick || command_tick < tick - ZrvRules::COMMAND_LATE_TICKS || !past(actor, command_tick))
    return;
  int view_tick = static_cast<int>(command.view_tick);
  if (!in_history(view_tick)) view_tick = tick;

  if (actor.mounted >= 0) {
    combat.fire_turret(actor, view_tick);
    return;
  }
  if (actor.cook_tick >= 0) return;
  const std::optional<FiredShot> shot = actor.fire_carried(tick);
  if (!shot) return;
  actor.protection_until = 0;
  ++actor.shot_sequence;
  const Vec3 origin = muzzle(actor, *shot);
  if (shot->weapon.model == Model::rpg) {
    fire_rocket(actor, origin, view_tick, shot->hand);
    drop_spent_rpg(actor);
    return;
  }
  fire_pellets(actor, command, *shot, origin, view_tick);
}

void ZrvMatch::fire_pellets(ZrvActor& actor, const Command& command, const FiredShot& shot,
                            const Vec3& origin, int view_tick) {
  const ModelRow weapon = ZrvRules::stats(shot.weapon);
  const double spread = weapon.spread * spread_scale(actor, command);
  const int damage = static_cast<int>(std::lround(weapon.damage * actor.damage_mult));
  const Cause cause = cause_of(shot.weapon.id);
  Random random(shot_seed(actor));
  ShotEvent event{.actor_id = actor.actor_id,
                  .shot_sequence = actor.shot_sequence,
                  .weapon_id = cause,
                  .hand = shot.hand,
                  .origin = snap_milli(origin)};
  for (int pellet = 0; pellet < weapon.pellets; ++pellet) {
    const double pitch = actor.pitch + random.real(-spread, spread);
    const double yaw = actor.yaw + random.real(-spread, spread);
    const Vec3 direction = aim_direction(yaw, pitch);
    const ShotTrace hit = trace_shot(actor, origin, direction, weapon.range, view_tick);
    if (pellet == 0) event.impact = snap_milli(origin + direction * hit.distance);
    if (!hit.target) {
      environment_sim.hit(hit.environment_kind, hit.environment_id, damage, &actor, cause);
    } else if (hostile(actor, *hit.target) && hit.target->protection_until <= tick) {
      event.hits.push_back(hit.target->actor_id);
      apply_damage(*hit.target, combat.shielded(*hit.target, origin, damage), &actor, cause);
    }
  }
  emit(std::move(event));
}

// An RPG without rockets is thrown away; a second one in the other hand keeps it.
void ZrvMatch::drop_spent_rpg(ZrvActor& actor) {
  const bool second_loaded = actor.dual_active(tick) && actor.offhand && actor.offhand->ammo > 0;
  if (actor.weapon.model != Model::rpg || actor.weapon.ammo > 0 || second_loaded) return;
  actor.discard_special();
  if (actor.dual_active(tick)) actor.sync_offhand(tick);
}

ShotTrace ZrvMatch::trace_shot(const ZrvActor& shooter, const Vec3& origin, const Vec3& direction,
                               double reach, int view_tick) const {
  ShotTrace trace{.distance = reach};
  const auto wall = arena.world().ray(origin, origin + direction * reach, SHOT_MASK);
  if (wall) trace.distance = wall->distance;
  for (const auto& actor : actors) {
    if (actor.get() == &shooter || !actor->alive()) continue;
    const PastActor* then = past(*actor, view_tick);
    if (!then || then->life_id != actor->life_id) continue;
    const bool crouched = actor->crouch_ring[static_cast<std::size_t>(view_tick) % actor->crouch_ring.size()];
    const double distance =
        ray_capsule_distance(origin, direction, then->position, ZrvHeavy::hit_top(crouched));
    if (distance <= 0.0 || distance >= trace.distance) continue;
    trace.target = actor.get();
    trace.distance = distance;
  }
  if (!trace.target && wall) {
    trace.environment_kind = wall->environment_kind;
    trace.environment_id = wall->environment_id;
  }
  return trace;
}

double ZrvMatch::ray_capsule_distance(const Vec3& origin, const Vec3& direction, const Vec3& feet,
                                      double top) {
  constexpr double RR = CAPSULE_RADIUS * CAPSULE_RADIUS;
  const Vec3 o = origin - feet;
  double nearest = std::numeric_limits<double>::infinity();
  const double a = direction.x * direction.x + direction.z * direction.z;
  if (a > 0.000001) {
    const double b = 2.0 * (o.x * direction.x + o.z * direction.z);
    const double discriminant = b * b - 4.0 * a * (o.x * o.x + o.z * o.z - RR);
    if (discriminant < 0.0) return nearest;  // misses the upright tube that holds the whole capsule
    const double root = std::sqrt(discriminant);
    for (const double t : {(-b - root) / (2.0 * a), (-b + root) / (2.0 * a)}) {
      const double height = o.y + direction.y * t;
      if (t > 0.0 && height >= CAPSULE_BOTTOM && height <= top) nearest = std::min(nearest, t);
    }
  }
  for (const double height : {CAPSULE_BOTTOM, top}) {
    const Vec3 s = o - UP * height;
    const double b = glm::dot(s, direction);
    const double discriminant = b * b - (glm::dot(s, s) - RR);
    if (discriminant < 0.0) continue;
    const double t = -b - std::sqrt(discriminant);
    if (t > 0.0) nearest = std::min(nearest, t);
  }
  return nearest;
}

}  // namespace zrv
