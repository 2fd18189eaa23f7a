// Water from a fire hose.
#pragma once

#include "engine/scene/mesh.h"

namespace zrv {

// Adds two crossed ribbons in a low arch, which quiver with time (in seconds); `id` sets streams apart.
void add_water_stream(Surface& water, const Vec3f& from, const Vec3f& to, float time, int id);

}  // namespace zrv
