#include "client/play/player_camera.h"

#include <algorithm>
#include <cmath>

#include "sim/heavy/geometry.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr double CHANGES_A_SECOND = 6.0;  // between head and shoulder
constexpr double KNEES = 3.5;             // metres a second
constexpr Vec3 SHOULDER{0.55, 0.2, 0.0}, BEHIND{0.6, 0.3, 2.7};
constexpr double OFF_THE_WALL = 0.25;
constexpr double HALF_UP = 0.6;  // metres that the eye of the dead is lower than before
constexpr double FOLLOWS = 10.0;

}  // namespace

double PlayerCamera::eye_height(const ZrvActor& fighter, double seconds) {
  const double wanted = ZrvHeavy::eye_height(fighter);
  const bool same = std::exchange(followed_, fighter.actor_id) == fighter.actor_id;
  return eye_ = same ? move_toward(eye_, wanted, KNEES * seconds) : wanted;
}

// The place behind his shoulder, as far back as the walls let it be.
Vec3 PlayerCamera::behind_shoulder(const PlayedMatch& played, const Vec3& eye, const Look& look) const {
  const Mat3 axes = turn(static_cast<float>(look.yaw), static_cast<float>(look.pitch));
  const auto at = [&](const Vec3& offset) { return eye + Vec3(axes * Vec3f(offset)); };
  const Vec3 shoulder = at(SHOULDER), wish = at(BEHIND);
  const auto wall = played.match().arena.world().ray(shoulder, wish, WORLD_LAYER);
  if (!wall) return wish;
  return shoulder + glm::normalize(wish - shoulder) * std::max(wall->distance - OFF_THE_WALL, 0.0);
}

// The eye glides into the seat of a gun and out of it, where it would leap.
void PlayerCamera::glide(bool seated, Vec3& eye, Look& look, double seconds) {
  constexpr double RATE = 16.0, FARTHEST = 3.0;
  const Vec3 leap = last_eye_ - eye;
  if (std::exchange(seated_, seated) != seated && glm::length(leap) < FARTHEST) {
    behind_ = leap;
    turned_ = std::remainder(last_yaw_ - look.yaw, TAU);
  }
  const double left = 1.0 - eased(RATE, seconds);
  eye += behind_ *= left;
  look.yaw += turned_ *= left;
  last_eye_ = eye;
  last_yaw_ = look.yaw;
}

// Where his killer is seen, from as near to the ground as that is possible: nobody wants to look at a kerb,
// or at the wall that the other has gone behind. While there is nobody to see, he looks at no box before his
// nose.
void PlayerCamera::watch(const PlayedMatch& played, const ZrvActor* killer, const Vec3& eye, double yaw,
                         double seconds) {
  constexpr double ROOM = 2.0;  // metres
  const ZrvArena& arena = played.match().arena;
  const auto rise_to_see = [&](const auto& place) {
    for (const double drop : {LIES, HALF_UP, 0.0})
      if (const Vec3 from = eye - UP * drop; drop <= drop_ && arena.visible_between(from, place(from)))
        return drop_ = drop, true;
    return false;
  };
  if (killer) {
    const Vec3 chest = played.whereabouts().of(*killer).position + UP;
    if (rise_to_see([&](const Vec3&) { return chest; })) {
      killer_at_ = killer_at_ ? glm::mix(*killer_at_, chest, eased(FOLLOWS, seconds)) : chest;
      return;
    }
  }
  if (!killer_at_) rise_to_see([&](const Vec3& from) { return from + zrv::forward(yaw) * ROOM; });
}

// The eye of a dead player sinks to the ground and turns to whoever did it, who comes closer. Returns how far
// the head tilts.
double PlayerCamera::sink(const PlayedMatch& played, const ZrvActor& fighter, Vec3& eye, Look& look,
                          double seconds) {
  constexpr double FALLS = 0.6, RISES = 5.0, TURNS_AFTER = 0.25, TURNS = 0.7, TILT = 0.3;
  if (fighter.alive()) {
    // Online his death may be told before he is seen to fall.
    if (std::exchange(lies_for_, 0.0) > 0.0) killer_ = 0;
    killer_at_.reset();
    watched_for_ = 0.0;
    drop_ = dropped_ = LIES;
    return 0.0;
  }
  if (calm) return 0.0;
  const auto smooth = [](double part) {
    const double t = std::clamp(part, 0.0, 1.0);
    return t * t * (3.0 - 2.0 * t);
  };
  lies_for_ += seconds;
  const double down = smooth(lies_for_ / FALLS);
  const ZrvActor* killer = killer_ == fighter.actor_id ? nullptr : played.match().get_actor(killer_);
  if (lies_for_ > TURNS_AFTER) watch(played, killer, eye, look.yaw, seconds);
  dropped_ += (drop_ - dropped_) * eased(RISES, seconds);
  eye -= UP * dropped_ * down;
  if (!killer_at_) return TILT * down;
  const double turned = smooth((watched_for_ += seconds) / TURNS);
  const Vec3 way = *killer_at_ - eye;
  // The killer comes so near that he is as tall as a sixth of the picture, if he isn't too far off.
  constexpr double TALL = 1.8 * 6.0, NARROWEST = 28.0;
  const double wanted = std::max(glm::degrees(2.0 * std::atan(0.5 * TALL / glm::length(way))), NARROWEST);
  fov -= static_cast<float>(turned * std::max(fov - wanted, 0.0));
  look.yaw += turned * wrap_angle(std::atan2(-way.x, -way.z) - look.yaw);
  look.pitch += turned * (std::atan2(way.y, std::hypot(way.x, way.z)) - look.pitch);
  return TILT * down * (1.0 - 0.7 * turned);
}

void PlayerCamera::place(const PlayedMatch& played, const ZrvActor& fighter, Look look, double seconds) {
  // A gunner turns with his gun, which follows the view at once.
  const bool seated = fighter.alive() && fighter.mounted >= 0;
  const Vec3 feet =
      seated ? ZrvHeavy::seat(fighter.mount_at, look.yaw) : played.whereabouts().of(fighter).position;
  Vec3 eye = feet + UP * eye_height(fighter, seconds);
  glide(seated, eye, look, seconds);
  blend_ = move_toward(blend_, look.from_behind && fighter.alive() ? 1.0 : 0.0, CHANGES_A_SECOND * seconds);
  const double tilt = sink(played, fighter, eye, look, seconds);
  const Vec3 at = blend_ > 0.0 ? glm::mix(eye, behind_shoulder(played, eye, look), blend_) : eye;
  set_position(Vec3f(at));
  set_rotation(static_cast<float>(look.yaw), static_cast<float>(look.pitch), static_cast<float>(tilt));
  view_offset = {};
}

}  // namespace zrv
