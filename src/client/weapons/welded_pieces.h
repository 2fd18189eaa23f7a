// Boxes and cylinders as one mesh in many colours, so that whatever is built from them takes one draw call.
#pragma once

#include "engine/scene/mesh.h"

namespace zrv {

// Its edges are cut off, and bare where the paint is gone.
void weld_box(Surface& onto, const Vec3f& size, const Transform& at, const Color& paint);
// Around y; the radii are those of its lower and its upper end.
void weld_tube(Surface& onto, float lower, float upper, float height, const Transform& at,
               const Color& paint);

}  // namespace zrv
