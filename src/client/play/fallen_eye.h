// The eye of a fallen player until he comes back: it sinks to the ground, turns to the killer and moves to a
// better place when something gets in its way.
#pragma once

#include <functional>
#include <optional>

#include "client/play/last_view.h"

namespace zrv {

class PlayedMatch;
class ZrvActor;

class FallenEye {
 public:
  struct Sight {
    Vec3 eye{0.0};
    double yaw = 0.0, pitch = 0.0;
    double tilt = 0.0;  // of the head
    double fov = 75.0;  // degrees
  };

  // The cars that drive through the street without a body in the match's world.
  std::function<CollisionWorld()> cars = [] { return CollisionWorld(); };

  // Names the killer until the player comes back; 0 for nobody.
  void fall(int killer) { killer_ = killer; }
  // Called in each frame while the player lives.
  void stand(double yaw, double pitch);
  // Called in each frame while his fighter lies at `feet`. Changes the sight of a player who stands there.
  void lie(const PlayedMatch& played, const ZrvActor& fighter, const Vec3& feet, Sight& sight,
           double seconds);

 private:
  struct Lying {
    double since = 0.0, next_choice = 0.0;  // seconds
    LastView view;
    std::optional<Vec3> killer;  // the place where the killer was last seen
    // The way towards that view, as far as the eye has come: from the feet, and against the player's own
    // sight.
    Vec3 eye = view.eye;
    double turn = 0.0, rise = 0.0, narrower = 0.0, tilt = 0.0;
  };
  void follow(const PlayedMatch& played, const ZrvActor& fighter, const Vec3& feet, double seconds);

  int killer_ = 0;
  double yaw_ = 0.0, pitch_ = 0.0;  // at the moment of his death
  Lying now_;
};

}  // namespace zrv
