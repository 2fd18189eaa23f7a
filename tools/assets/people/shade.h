// Light that is painted on: what lies in a corner or a fold is darker.
#pragma once

#include <algorithm>
#include <cmath>

#include "assets/lib/field.h"

namespace zrv::assets {

// How much light reaches a place: 1 in the open, towards 0 in a corner of `all`.
inline float openness(const Field& all, glm::vec3 at, glm::vec3 normal) {
  float open = 1;
  for (const float reach : {0.012f, 0.035f, 0.08f})
    open -= std::clamp((reach - all(at + normal * reach)) / reach, 0.0f, 1.0f) * 0.30f;
  return open;
}

// The factor by which linear colours are scaled: that keeps the hue, by which the recolouring tells skin from
// cloth.
inline float light_of(float open) {
  return std::lerp(0.42f, 1.06f, open);
}

}  // namespace zrv::assets
