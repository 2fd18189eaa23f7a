// Boxes and cylinders as one mesh in many colours, so that whatever is built from them takes one draw call.
#pragma once

#include <array>

#include "engine/scene/mesh.h"

namespace zrv {

class WeldedPieces {
 public:
  // Adds a box whose edges are cut off, and bare where the paint is gone.
  void add_box(const Vec3f& size, const Transform& at, const Color& paint);
  // Around y; the radii are those of its lower and its upper end.
  void add_tube(float lower, float upper, float height, const Transform& at, const Color& paint);

  // With simpler versions for afar, whose pieces have fewer edges and leave out the small ones.
  MeshPtr join(MaterialPtr worn = nullptr) const;

 private:
  std::array<Surface, 3> versions_;  // simplest last
};

}  // namespace zrv
