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

}  // namespace zrv
