// The words over what players can take on the street, seen through walls.
#pragma once

#include <string>

#include "engine/scene/text3d.h"

namespace zrv {

struct SignLook {
  Color color;
  float size, outline, pixel_size;  // as those of Text3D
  float height;                     // metres above the ground
  float readable;                   // metres away
};

inline Text3D& add_street_sign(Node3D& root, std::string text, const SignLook& look) {
  auto& sign = root.add<Text3D>("Label", std::move(text));
  sign.set_position({0.0f, look.height, 0.0f});
  sign.font.size = look.size;
  sign.pixel_size = look.pixel_size;
  sign.color = look.color;
  sign.outline.width = look.outline;
  sign.depth_test = false;
  sign.whole_from = 8.0f;
  sign.draw_distance = look.readable;  // its own, or weak devices would lose the sign first
  return sign;
}

}  // namespace zrv
