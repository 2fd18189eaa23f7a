// Colours as the renderer counts with them: in amounts of light.
#pragma once

#include "engine/color.h"
#include "engine/math.h"

namespace zrv {

inline float to_linear(float c) {
  return c <= 0.0f ? 0.0f : c * (c * (c * 0.305306011f + 0.682171111f) + 0.012522878f);
}
inline Vec3f to_linear(const Color& c) {
  return {to_linear(c.r), to_linear(c.g), to_linear(c.b)};
}

}  // namespace zrv
