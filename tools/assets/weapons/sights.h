// What players aim with. `y` is the line of sight: the game holds it before the eye.
#pragma once

#include "assets/weapons/gunsmith.h"

namespace zrv::assets {

// Two posts with a gap between them, and a bright dot on each for the night.
void notch(Gunsmith& g, float x, Span y, float wide, float gap);
// A ring to look through, on a thin post that stands at `base`.
void peep(Gunsmith& g, float x, float base, float y);
// A pane with a dot in a thin frame; its foot stands at `base`.
void reflex(Gunsmith& g, float x, float base, float y);

}  // namespace zrv::assets
