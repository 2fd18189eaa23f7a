// The pictures of the game, each set by its own painter.
#pragma once

#include "assets/lib/output.h"

namespace zrv::assets {

void paint_walls(Output& out);    // Art/Block01/Textures
void paint_effects(Output& out);  // Art/FX
void paint_brands(Output& out);   // Art/Brands and UI/Brand

Image brand_sheet();

}  // namespace zrv::assets
