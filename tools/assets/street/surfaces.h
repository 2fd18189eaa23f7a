// The materials of the street, in the order of Look, with their pictures.
#pragma once

#include "assets/lib/model.h"

namespace zrv::assets {

// Nothing but materials and pictures. All streets show the same, so each picture is a file of its own.
const Model& painted_surfaces();

// The picture of lit windows holds light up to this.
constexpr float BRIGHTEST = 3.2f;
Image lit_windows();

// Its rectangles are left, top, right and bottom, 0 to 1.
constexpr int ROOMS = 8, SHOPS = 8;
glm::vec4 room(int which);  // upright
// Wide: groceries, records, tyres, laundry, clothes, shoes, screens, books and flowers.
glm::vec4 shop(int which);
constexpr int KIOSK[] = {0, 7, 1, 0};             // what is sold on each side of one
constexpr int SOLD[] = {5, 7, 0, 1, 6, 4, 6, 7};  // under each shop's name
// The place of one even colour in it: of the looks after Look::count, in their order.
glm::vec2 swatch(int which);
constexpr int DARK = 12;  // one without light

}  // namespace zrv::assets
