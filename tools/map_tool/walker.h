// A fighter reduced to his feet, moved as the rules of the match move everybody.
#pragma once

#include "sim/collide/world.h"
#include "sim/rules/constants.h"

namespace zrv::map_tool {

struct Walker {
  const CollisionWorld& world;
  Motion now;
  int in_air = 0;  // ticks since he last stood

  Walker(const CollisionWorld& where, const Vec3& feet, bool grounded = true)
      : world(where), now{feet, Vec3{0.0}, grounded} {}

  void step(const Vec3& level, bool jump = false) {
    double up = now.velocity.y + ZrvRules::GRAVITY * ZrvRules::TICK_SECONDS;
    if (now.grounded) up = jump ? ZrvRules::JUMP : -0.1;
    now.velocity = {level.x, up, level.z};
    now = world.slide(now, ZrvRules::TICK_SECONDS);
    in_air = now.grounded ? 0 : in_air + 1;
  }

  // One step straight towards a place, shorter when he is nearly there.
  void step_to(const Vec3& to) {
    const Vec3 way{to.x - now.feet.x, 0.0, to.z - now.feet.z};
    step(limited(way * static_cast<double>(ZrvRules::HZ), ZrvRules::WALK));
  }

  // Falls until he stands; false when he is still falling after three seconds.
  bool land() {
    for (int tick = 0; tick < 90 && !now.grounded; ++tick) step({});
    return now.grounded;
  }
};

}  // namespace zrv::map_tool
