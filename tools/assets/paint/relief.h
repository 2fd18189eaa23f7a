// Surfaces that repeat in both directions: colour, slopes and roughness, all from one description.
#pragma once

#include <functional>

#include "assets/lib/image.h"

namespace zrv::assets {

struct Spot {
  float height = 0;  // 1 is the surface's face
  glm::vec3 colour{0.5f};
  float rough = 0.9f;
};

struct Relief {
  Image colour, slope, rough;
};

// `spot` gets u and v from 0 to 1. `depth` is how many pixels high a height of 1 stands.
Relief relief(int size, float depth, const std::function<Spot(float u, float v)>& spot);

Relief brick_wall();
Relief concrete_wall();

float step_between(float low, float high, float x);  // 0 to 1, smooth

}  // namespace zrv::assets
