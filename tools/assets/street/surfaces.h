// The materials of the street, in the order of Look, with their pictures.
#pragma once

#include "assets/lib/model.h"

namespace zrv::assets {

void paint_surfaces(Model& model);

// Rectangles in the picture of lit windows: left, top, right, bottom, 0 to 1.
constexpr int ROOMS = 8, SHOPS = 4;
glm::vec4 room(int which);  // upright
glm::vec4 shop(int which);  // wide
// The place of one even colour there: of the looks after Look::count, in their order.
glm::vec2 swatch(int which);

}  // namespace zrv::assets
