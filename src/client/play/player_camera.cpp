#include "client/play/player_camera.h"

#include <algorithm>
#include <cmath>

#include "sim/heavy/geometry.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr double CHANGES_A_SECOND = 6.0;    // between head and shoulder
constexpr double KNEES = 3.5;               // metres a second
constexpr double ASIDE = 0.6, ABOVE = 0.2;  // metres from the eye to the shoulder
constexpr Vec3 BACK{0.0, 0.1, 2.7};         // from there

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
  const auto go = [&](const Vec3& from, const Vec3& way, double room) {
    const Vec3 to = from + Vec3(axes * Vec3f(way));
    const double free = played.match().arena.world().sweep_box(Vec3(room), 0.0, from, to, WORLD_LAYER);
    return glm::mix(from, to, std::min(free, 1.0));
  };
  // Wider at first: what touches a wall can't slide along it. The less room there is beside his head, the
  // higher over it: he doesn't hide what he aims at.
  const auto shoulder = [&](double aside) {
    return go(eye, {aside, ABOVE + 0.4 * (ASIDE - aside), 0.0}, 1.1 * ROOM);
  };
  const auto behind = [&](double aside) {
    const Vec3 from = shoulder(aside);
    return glm::distance(from, go(from, BACK, ROOM));
  };
  const double widest = glm::distance(eye, go(eye, {ASIDE, 0.0, 0.0}, 1.1 * ROOM));
  // As far aside as costs no more room behind than it gains: a wall that comes nearer there would hold the
  // camera at his ear.
  const double most = behind(0.0);
  double aside = 0.0;
  for (double step = widest; step > 0.01; step *= 0.5)
    if (const double to = aside + step; to <= widest && behind(to) + to >= most) aside = to;
  if (blend_ <= CHANGES_A_SECOND * seconds) aside_ = aside;  // it has just left his head
  aside_ = std::min(widest, move_toward(aside_, aside, RETURNS * seconds));
  back_ = std::min(behind(aside_), back_ + RETURNS * seconds);
  return shoulder(aside_) + Vec3(axes * Vec3f(BACK)) * (back_ / glm::length(BACK));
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
  if (blend_ == 0.0) back_ = BACK.z;
  const Vec3 at = blend_ > 0.0
                      ? glm::mix(sight.eye, behind_shoulder(played, sight.eye, look, seconds), blend_)
                      : sight.eye;
  set_position(Vec3f(at));
  set_rotation(static_cast<float>(sight.yaw), static_cast<float>(sight.pitch),
               static_cast<float>(sight.tilt));
  view_offset = {};
}

}  // namespace zrv
