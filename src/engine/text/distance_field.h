// Letters that stay sharp from near: instead of its picture, how far each pixel lies from the letter's edge.
#pragma once

#include "engine/resources/image.h"

namespace zrv {

// `mask` is the letter with smooth edges, one byte a pixel. The answer has `reach` pixels more on every side;
// the middle grey is the edge, white lies `reach` pixels inside, black as far outside.
Image distance_field(const Image& mask, int reach);

}  // namespace zrv
