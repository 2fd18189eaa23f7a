// A filled box with a border and round corners: the one shape behind panels, buttons and fields.
#pragma once

#include "engine/color.h"
#include "engine/math.h"

namespace zrv {

struct StyleBox {
  Color fill{0.0f, 0.0f, 0.0f, 0.0f};
  Color border{0.0f, 0.0f, 0.0f, 0.0f};
  float border_width = 0.0f;
  float radius = 0.0f;                // at most half of the smaller side: 999 makes a capsule
  Vec2f margin{0.0f};                 // from the edge to the content: left and right, top and bottom
  Color rim{0.0f, 0.0f, 0.0f, 0.0f};  // a fine line inside the border, as light falls on an edge

  bool operator==(const StyleBox&) const = default;
};

}  // namespace zrv
