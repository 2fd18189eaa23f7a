#include "client/play/player_camera.h"

#include <algorithm>
#include <cmath>

#include "sim/heavy/geometry.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr double CHANGES_A_SECOND = 6.0;                      // between head and shoulder
constexpr double KNEES = 3.5;                                 // metres a second
constexpr Vec3 SHOULDER{0.6, 0.2, 0.0}, BACK{0.0, 0.1, 2.7};  // from the eye, and from there

}  // namespace

double PlayerCamera::eye_height(const ZrvActor& fighter, double seconds) {
  const double wanted = ZrvHeavy::eye_height(fighter);
  const bool same = std::exchange(followed_, fighter.actor_id) == fighter.actor_id;
  return eye_ = same ? move_toward(eye_, wanted, KNEES * seconds) : wanted;
}

// The place behind his shoulder, as far aside and back as the walls let it be. It gives way to them at once
// and returns slowly, or it would dart to and fro at every corner.
Vec3 PlayerCamera::behind_shoulder(const PlayedMatch& played, const Vec3& eye, const Look& look,
                                   double seconds) {
  constexpr double RETURNS = 4.0;  // metres a second
  constexpr double ROOM = 0.3;     // metres around the camera that stay free of walls
  const Mat3 axes = turn(static_cast<float>(look.yaw), static_cast<float>(look.pitch));
  const auto move = [&](const Vec3& from, const Vec3& offset, double room, double& gone) {
    const Vec3 to = from + Vec3(axes * Vec3f(offset));
    const double farthest = glm::length(offset);
    const double free = played.match().arena.world().sweep_box(Vec3(room), 0.0, from, to, WORLD_LAYER);
    gone = std::min(free * farthest, gone + RETURNS * seconds);
    return glm::mix(from, to, gone / farthest);
  };
  // Wider at first: what touches a wall can't slide along it.
  return move(move(eye, SHOULDER, 1.1 * ROOM, aside_), BACK, ROOM, back_);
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
  if (blend_ == 0.0) {
    aside_ = SHOULDER.x;
    back_ = BACK.z;
  }
  const Vec3 at = blend_ > 0.0
                      ? glm::mix(sight.eye, behind_shoulder(played, sight.eye, look, seconds), blend_)
                      : sight.eye;
  set_position(Vec3f(at));
  set_rotation(static_cast<float>(sight.yaw), static_cast<float>(sight.pitch),
               static_cast<float>(sight.tilt));
  view_offset = {};
}

}  // namespace zrv
