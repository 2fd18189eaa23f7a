// A street scene of the size and kind that matches are played in, for tests and benchmarks of collision.
#pragma once

#include <vector>

#include "sim/collide/world.h"

namespace zrv {

inline constexpr double BLOCK_HALF_X = 48.0;
inline constexpr double BLOCK_HALF_Z = 34.0;

// Four houses with doors, ceilings, roofs and fire escapes, crates, kerbs, ramps, barrels; about 250 bodies.
std::vector<Body> block_bodies();
CollisionWorld block_world();

}  // namespace zrv
