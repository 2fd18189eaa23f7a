// The pictures of the game, each set by its own painter.
#pragma once

#include "assets/lib/output.h"

namespace zrv::assets {

void paint_walls(Output& out);    // Art/Block01/Textures
void paint_effects(Output& out);  // Art/FX
void paint_sky(Output& out);      // Art/Sky
void paint_brands(Output& out);   // Art/Brands and UI/Brand

Image brand_sheet();
// For lit boards: the same logos over a poster for each. The others give the places of both in it, by the
// logo's place in the brand sheet: left, top, width, height, 0 to 1.
Image board_sheet();
glm::vec4 logo_part(glm::vec4 logo);
glm::vec4 poster_part(glm::vec4 logo);

}  // namespace zrv::assets
