// What every map's scene gets besides what its makers put in: baked light on the ground, and haze below the
// lamps.
#pragma once

#include "engine/resources/assets.h"
#include "engine/scene/node3d.h"

namespace zrv {

void settle_scene(Node3D& scene, Assets& assets);

}  // namespace zrv
