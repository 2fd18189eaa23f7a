// What all nodes that are seen have in common.
#pragma once

#include "engine/scene/node3d.h"

namespace zrv {

class Visual : public Node3D {
 public:
  using Node3D::Node3D;

  bool cast_shadow = true;    // text never does
  float transparency = 0.0f;  // 0 to 1
  // The node is not drawn beyond this distance from the camera, and fades out over the margin before it. 0:
  // always drawn.
  float draw_distance = 0.0f;
  float draw_margin = 0.0f;

  virtual Box3 bounds() const = 0;  // in its own space
};

// The box of everything that is seen at and below `node`, in the space of `ancestor`.
Box3 bounds_below(const Node& node, const Node& ancestor);

}  // namespace zrv
