// Simple bodies, each around its own middle. Equal calls give the same shared mesh, so never change what
// these return; put the size into the call, not into the node.
#pragma once

#include "engine/scene/mesh.h"

namespace zrv {

MeshPtr box_mesh(const Vec3f& size);
// `height` is the full height, so this may be an ellipsoid.
MeshPtr sphere_mesh(float radius, float height, int segments = 16, int rings = 8);
MeshPtr cylinder_mesh(float top_radius, float bottom_radius, float height, int segments = 16,
                      bool caps = true, int rings = 1);
// The ring lies flat: its axis is y.
MeshPtr torus_mesh(float inner_radius, float outer_radius, int rings = 24, int ring_segments = 8);
// A triangular roof: the apex runs along z above the middle.
MeshPtr prism_mesh(const Vec3f& size);
// The picture's side faces +z, or up when `flat`.
MeshPtr quad_mesh(const Vec2f& size, bool flat = false);

}  // namespace zrv
