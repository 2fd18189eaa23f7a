#include "sim/actor/cover.h"

#include "sim/map/arena.h"

namespace zrv::ZrvCover {

namespace {

constexpr double SNAP_BAND = 0.6;
constexpr double HOLD_BAND = 0.8;
constexpr double PUSH = 0.35;        // input that counts as walking away
constexpr double ENTER_INPUT = 0.2;  // input that counts as walking into cover
constexpr double LEAVE_COSINE = 0.5;
constexpr double GLIDE_SPEED = 1.3 * ZrvRules::WALK;

const ZrvCoverMap* cover_of(const ZrvActor& actor) {
  const auto& cover = actor.arena().map().cover;
  return cover ? &*cover : nullptr;
}

void leave(ZrvActor& actor, const Command& command, int tick, bool cooldown) {
  if (actor.cover_id >= 0 && cooldown) actor.cover_until = tick + REENTRY_TICKS;
  actor.cover_id = -1;
  actor.cover_peek = false;
  if (actor.cover_crouch) {
    actor.cover_crouch = false;
    actor.set_crouched(command.crouch.value_or(false));
  }
}

// Whether a push that is long enough to mean something leads off the facing.
bool pushes_off(const Vec3& wish, const Vec3& facing, double least_input, double least_cosine) {
  const double length = glm::length(wish);
  return length > least_input && glm::dot(wish / length, facing) < least_cosine;
}

// Whether the held point is lost; a push away from it keeps the magnet off for a while.
bool lost(ZrvActor& actor, const ZrvCoverMap& cover, const Command& command, const Vec3& wish, int tick) {
  const ZrvCoverMap::Point& point = cover.point(actor.cover_id);
  const bool carried_off = flat_distance(actor.position(), point.position) > HOLD_RADIUS ||
                           std::abs(actor.position().y - point.position.y) > HOLD_BAND;
  if (!carried_off && !pushes_off(wish, point.facing, PUSH, LEAVE_COSINE)) return false;
  leave(actor, command, tick, !carried_off);
  return true;
}

int snap_point(const ZrvActor& actor, const ZrvCoverMap& cover, const Vec3& wish, int tick) {
  if (tick < actor.cover_until) return -1;
  const int i = cover.nearest(actor.position(), SNAP_RADIUS, SNAP_BAND);
  return i >= 0 && pushes_off(wish, cover.point(i).facing, ENTER_INPUT, ENTER_PUSH) ? -1 : i;
}

Vec3 hold(ZrvActor& actor, const ZrvCoverMap& cover, const Command& command) {
  const ZrvCoverMap::Point& point = cover.point(actor.cover_id);
  const bool peeking = command.aim || command.fire;
  Vec3 target = point.position;
  if (peeking && !point.low)
    target += cover.left_of(actor.cover_id) * (peek_side(cover, actor.cover_id, command.yaw) * LEAN);
  actor.cover_peek = peeking;
  actor.cover_crouch = point.low && !peeking;
  actor.set_crouched(actor.cover_crouch || (!point.low && !peeking && command.crouch.value_or(false)));
  Vec3 glide = (target - actor.position()) * (ZrvRules::HZ * GLIDE);
  glide.y = 0.0;
  return limited(glide, GLIDE_SPEED);
}

}  // namespace

Vec3 steer(ZrvActor& actor, const Command& command, const Vec3& motion, int tick) {
  const ZrvCoverMap* cover = cover_of(actor);
  if (!cover || !actor.alive()) {
    leave(actor, command, tick, false);
    return motion;
  }
  if (command.sprint || command.jump || !actor.grounded()) {
    leave(actor, command, tick, true);
    return motion;
  }
  if (actor.cover_id >= cover->size()) {
    leave(actor, command, tick, false);
    return motion;
  }
  const Vec3 wish = turned(limited(Vec3{command.move_x, 0.0, command.move_y}, 1.0), command.yaw);
  if (actor.cover_id >= 0) {
    if (lost(actor, *cover, command, wish, tick)) return motion;
  } else {
    actor.cover_id = snap_point(actor, *cover, wish, tick);
    if (actor.cover_id < 0) return motion;
  }
  return hold(actor, *cover, command);
}

int peek_side(const ZrvCoverMap& cover, int i, double yaw) {
  const std::uint8_t peeks = cover.point(i).peeks;
  int side = glm::dot(forward(yaw), cover.left_of(i)) >= 0.0 ? 1 : -1;
  if (side == 1 && !(peeks & ZrvCoverMap::PEEK_LEFT)) side = -1;
  if (side == -1 && !(peeks & ZrvCoverMap::PEEK_RIGHT)) side = 1;
  return side;
}

double damage_scale(const ZrvActor& target, const Vec3& from, Cause cause) {
  const bool unshielded = cause == Cause::grenade || cause == Cause::rpg || cause == Cause::driveby;
  if (target.cover_id < 0 || target.cover_peek || target.mounted >= 0 || unshielded) return 1.0;
  const ZrvCoverMap* cover = cover_of(target);
  if (!cover || target.cover_id >= cover->size() || !cover->shields(target.cover_id, from)) return 1.0;
  return cover->point(target.cover_id).low ? LOW_HIDDEN_SCALE : HIGH_HIDDEN_SCALE;
}

int write_wire(const ZrvActor& actor) {
  return actor.cover_id < 0 ? 0 : (actor.cover_id + 1) * 2 + (actor.cover_peek ? 1 : 0);
}

void read_wire(ZrvActor& actor, int value) {
  actor.cover_id = value >= 2 ? value / 2 - 1 : -1;
  actor.cover_peek = value >= 2 && value % 2 == 1;
  const ZrvCoverMap* cover = cover_of(actor);
  actor.cover_crouch = cover && actor.cover_id >= 0 && actor.cover_id < cover->size() &&
                       cover->point(actor.cover_id).low && !actor.cover_peek;
}

}  // namespace zrv::ZrvCover
