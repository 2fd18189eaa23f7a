// What clothes show from close by. All bodies share one skeleton, so their cloth folds at the same places.
#pragma once

#include "assets/lib/image.h"

namespace zrv::assets {

// The picture is laid on from the front over everybody at rest, both halves alike: x runs from the middle
// outwards over CLOTH_WIDE metres, y from CLOTH_HIGH down to the ground.
constexpr float CLOTH_WIDE = 0.8f, CLOTH_HIGH = 1.6f;
// Between the legs and the arms is room for the picture on a chest: left, top and size, 0 to 1.
constexpr float PRINT_LEFT = 0.3f, PRINT_TOP = 0.25f, PRINT_SIZE = 0.65f;

// Red is how high a fold stands, green is dark where parts are sewn together, blue is dark where a print is.
Image cloth_picture();

}  // namespace zrv::assets
