// How far an upright box can go before it meets a body.
#pragma once

#include "sim/collide/shapes.h"

namespace zrv {

// Part of the way: 0 when they overlap at the start, 1 or more when the way is free. Touching is free.
double box_sweep(const Body& box, const Vec3& way, const Body& against);

}  // namespace zrv
