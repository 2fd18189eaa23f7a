// Pictures of everything around a place, for shiny things to mirror.
#pragma once

#include <functional>

#include "engine/math.h"
#include "engine/resources/texture.h"

namespace zrv {

// `light` gives the colour that comes from a direction, in amounts of light, not as on a screen. What is
// brighter than `brightest` is cut; set Environment::mirrored_energy to the same number. The picture is twice
// as wide as high; its middle is -z, its upper edge straight up.
TexturePtr make_panorama(const std::function<Vec3f(const Vec3f& direction)>& light, float brightest = 1.0f,
                         int height = 128);

// Windows in a row, as angles in radians. Polished paint mirrors them sharply, satin paint as a haze, and
// matte paint not at all. Weaker or wider lights would make all three look the same.
struct Panes {
  float first, apart, size;
  int count;

  // 1 inside a pane and 0 between two.
  float at(float angle) const;
};

}  // namespace zrv
