// Lays the light that a map's scene brings for its ground onto what lies there.
#pragma once

#include "engine/scene/node3d.h"

namespace zrv {

// Takes the node "GroundLight" out of the scene, if there is one. "Ground" and "Markings" then show its
// light, and the scene's lamps are no longer added there, but for those that flicker, named "Neon...".
void lay_ground_light(Node3D& scene);

}  // namespace zrv
