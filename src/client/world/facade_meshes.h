// The three shapes that the facades of the block are put together from.
#pragma once

#include "engine/resources/texture.h"
#include "engine/scene/mesh.h"

namespace zrv {

// A unit cube whose faces are shaded like a thing lit from above.
MeshPtr facade_box();
// The walls of a building of 12 x 6 x 10 m around its middle, open where windows, shop fronts and signs go.
MeshPtr facade_shell();
// A unit ring in the xy plane, 6 % wide, without a back.
MeshPtr facade_frame();
// Panes with a shine, blinds and what is dimly seen behind them.
TexturePtr authored_glazing();

}  // namespace zrv
