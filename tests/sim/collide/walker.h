// A fighter reduced to his feet, moved by the rules of walking, jumping and falling.
#pragma once

#include "sim/collide/world.h"

namespace zrv {

struct Walker {
  const CollisionWorld& world;
  Motion now;

  void step(const Vec3& wish, bool jump = false) {
    const double up = now.grounded ? (jump ? 4.5 : -0.1) : now.velocity.y - 0.6;
    now.velocity = {wish.x, up, wish.z};
    now = world.slide(now, 1.0 / 30.0);
  }
};

// Whether he can still get away from where he is.
inline bool finds_a_way_out(const CollisionWorld& world, const Motion& start) {
  for (int i = 0; i < 16; ++i)
    for (const bool jump : {false, true}) {
      Walker walker{world, start};
      for (int tick = 0; tick < 30; ++tick) walker.step(yaw_axes(i * PI / 8).z * 5.0, jump && tick == 1);
      if (flat_distance(walker.now.feet, start.feet) > 1.0) return true;
    }
  return false;
}

}  // namespace zrv
