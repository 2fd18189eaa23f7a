// Where a dead body comes to lie: on the ground, along its slope and out of walls. Before its fighter comes
// back it sinks away.
#pragma once

#include "engine/transform.h"
#include "sim/collide/world.h"

namespace zrv {

class Fallen {
 public:
  // `ahead` is where he looked; he falls on his back.
  Fallen(const CollisionWorld& world, const Vec3& feet, const Vec3& ahead);

  // The body's place against the one where he died.
  Transform after(double seconds);

 private:
  double since_ = 0.0;  // seconds
  float drop_ = 0.0f;   // metres, as the others
  float ahead_ = 0.0f;
  float rise_ = 0.0f;   // of the ground where he lies
  float slope_ = 0.0f;  // radians, up towards his head
};

}  // namespace zrv
