#include "client/play/fallen_eye.h"

#include <algorithm>
#include <cmath>

#include "client/played/played_match.h"
#include "engine/math.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

double smooth(double part) {
  const double t = std::clamp(part, 0.0, 1.0);
  return t * t * (3.0 - 2.0 * t);
}

}  // namespace

void FallenEye::stand(double yaw, double pitch) {
  // Online the killer may be named before the fighter is seen to fall.
  if (now_.since > 0.0) killer_ = 0;
  now_ = {};
  yaw_ = yaw;
  pitch_ = pitch;
}

// Keeps the killer in sight, and looks for a better view while this one is poor.
void FallenEye::follow(const PlayedMatch& played, const ZrvActor& fighter, const Vec3& feet, double seconds) {
  constexpr double AGAIN = 0.2, GOOD = 0.2, BETTER = 0.03;
  const CollisionWorld& street = played.match().arena.world();
  const ZrvActor* killer = killer_ == fighter.actor_id ? nullptr : played.match().get_actor(killer_);
  std::optional<Vec3> chest;
  if (killer) chest = played.whereabouts().of(*killer).position + UP;
  const bool sees = chest && !street.blocked(feet + now_.view.eye, *chest, WORLD_LAYER);
  if ((now_.next_choice -= seconds) <= 0.0) {
    now_.next_choice = AGAIN;
    const CollisionWorld driving = cars();
    // A killer who went behind a wall is looked for where he was last seen.
    const FallenAt at{street, driving, feet, yaw_, sees || !now_.killer ? chest : now_.killer};
    if (const double wrong = faults(at, now_.view); wrong > GOOD)
      if (const LastView other = choose_last_view(at); faults(at, other) < wrong - BETTER) now_.view = other;
  }
  if (sees && now_.view.watches) now_.killer = chest;
}

void FallenEye::lie(const PlayedMatch& played, const ZrvActor& fighter, const Vec3& feet, Sight& sight,
                    double seconds) {
  constexpr double FALLS = 0.9, TURNS = 9.0, STARTS = 0.3, TILT = 0.3, WATCHING = 0.3;
  follow(played, fighter, feet, seconds);
  now_.since += seconds;
  const double part = eased(static_cast<float>(TURNS * std::min(1.0, now_.since / STARTS)), seconds);
  const LastView& view = now_.view;
  now_.eye = glm::mix(now_.eye, view.eye, part);
  sight.eye = glm::mix(sight.eye, feet + now_.eye, smooth(now_.since / FALLS));

  // A player who watches nobody looks ahead, and may look about from there.
  double turn = view.turn, rise = -pitch_, narrower = 0.0, tilt = TILT * LastView().eye.y / view.eye.y;
  if (view.watches && now_.killer) {
    const Vec3 way = *now_.killer - sight.eye;
    turn = std::atan2(-way.x, -way.z) - sight.yaw;
    rise = std::atan2(way.y, std::hypot(way.x, way.z)) - sight.pitch;
    narrower = std::max(sight.fov - angle_to_watch(glm::length(way)), 0.0);
    tilt *= WATCHING;
  }
  now_.turn += part * wrap_angle(turn - now_.turn);
  now_.rise = glm::mix(now_.rise, rise, part);
  now_.narrower = glm::mix(now_.narrower, narrower, part);
  now_.tilt = glm::mix(now_.tilt, tilt, part);
  sight.yaw += now_.turn;
  sight.pitch += now_.rise;
  sight.fov -= now_.narrower;
  sight.tilt = now_.tilt;
}

}  // namespace zrv
