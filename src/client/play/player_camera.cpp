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

}  // namespace

double PlayerCamera::eye_height(const ZrvActor& fighter, double seconds) {
  const double wanted = ZrvHeavy::eye_height(fighter);
  const bool same = std::exchange(followed_, fighter.actor_id) == fighter.actor_id;
  return eye_ = same ? move_toward(eye_, wanted, KNEES * seconds) : wanted;
}

// The place behind his shoulder, as far back as the walls let it be. It gives way to them at once and returns
// slowly, or it would dart to and fro at every corner.
Vec3 PlayerCamera::behind_shoulder(const PlayedMatch& played, const Vec3& eye, const Look& look,
                                   double seconds) {
  constexpr double RETURNS = 4.0;  // metres a second
  const Mat3 axes = turn(static_cast<float>(look.yaw), static_cast<float>(look.pitch));
  const auto at = [&](const Vec3& offset) { return eye + Vec3(axes * Vec3f(offset)); };
  const Vec3 shoulder = at(SHOULDER), wish = at(BEHIND);
  const auto wall = played.match().arena.world().ray(shoulder, wish, WORLD_LAYER);
  const double farthest = glm::distance(shoulder, wish);
  const double room = wall ? std::max(wall->distance - OFF_THE_WALL, 0.0) : farthest;
  back_ = std::min(room, back_ + RETURNS * seconds);
  return glm::mix(shoulder, wish, back_ / farthest);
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

void PlayerCamera::place(const PlayedMatch& played, const ZrvActor& fighter, Look look, double seconds) {
  // A gunner turns with his gun, which follows the view at once.
  const bool seated = fighter.alive() && fighter.mounted >= 0;
  const Vec3 feet =
      seated ? ZrvHeavy::seat(fighter.mount_at, look.yaw) : played.whereabouts().of(fighter).position;
  Vec3 eye = feet + UP * eye_height(fighter, seconds);
  glide(seated, eye, look, seconds);
  blend_ = move_toward(blend_, look.from_behind && fighter.alive() ? 1.0 : 0.0, CHANGES_A_SECOND * seconds);
  FallenEye::Sight sight{.eye = eye, .yaw = look.yaw, .pitch = look.pitch, .fov = fov};
  if (fighter.alive())
    fallen.stand(look.yaw, look.pitch);
  else if (!calm)
    fallen.lie(played, fighter, feet, sight, seconds);
  fov = static_cast<float>(sight.fov);
  if (blend_ == 0.0) back_ = BEHIND.z;
  const Vec3 at = blend_ > 0.0
                      ? glm::mix(sight.eye, behind_shoulder(played, sight.eye, look, seconds), blend_)
                      : sight.eye;
  set_position(Vec3f(at));
  set_rotation(static_cast<float>(sight.yaw), static_cast<float>(sight.pitch),
               static_cast<float>(sight.tilt));
  view_offset = {};
}

}  // namespace zrv
