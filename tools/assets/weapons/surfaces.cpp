#include "assets/weapons/surfaces.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <numbers>

#include "assets/lib/noise.h"

namespace zrv::assets {
namespace {

constexpr int SIZE = 256;

// `at` gets places from 0 to 1 and gives stored colours.
template <class At>
Image painted(const At& at) {
  Image image(SIZE, SIZE);
  image.quality = 88;
  for (int y = 0; y < SIZE; ++y)
    for (int x = 0; x < SIZE; ++x)
      image.set(x, y,
                glm::vec4(glm::clamp(at((static_cast<float>(x) + 0.5f) / SIZE,
                                        (static_cast<float>(y) + 0.5f) / SIZE),
                                     0.0f, 1.0f),
                          1));
  return image;
}

// Noise that is stretched along x has no seam there when it runs back to where it began.
float there_and_back(float x) {
  return 1 - std::abs(2 * x - 1);
}

// How deep a place lies in the nearest of `count` cuts, which run round the edges of the picture.
float cuts(float x, float y, int count, float wide, std::uint32_t seed) {
  float deepest = 0;
  for (int i = 0; i < count; ++i) {
    const float angle = (hash01(i, 1, seed) - 0.5f) * 1.1f, length = 0.03f + 0.16f * hash01(i, 2, seed);
    const float dx = std::remainder(x - hash01(i, 3, seed), 1.0f),
                dy = std::remainder(y - hash01(i, 4, seed), 1.0f);
    const float along = dx * std::cos(angle) + dy * std::sin(angle),
                aside = dy * std::cos(angle) - dx * std::sin(angle);
    const float cut = std::max(0.0f, 1 - std::abs(aside) / wide) *
                      std::clamp((length - std::abs(along)) / 0.05f, 0.0f, 1.0f);
    deepest = std::max(deepest, cut * (0.4f + 0.6f * hash01(i, 5, seed)));
  }
  return deepest;
}

}  // namespace

Image gun_steel() {
  return painted([](float u, float y) {
    const float x = there_and_back(u);
    const float streak = layered_noise(x * 4, y * 64, 64, 2, 3), cloud = layered_noise(u * 5, y * 5, 5, 4, 9),
                grain = value_noise(u * 128, y * 128, 128, 5);
    const float light = 0.66f + 0.12f * streak + 0.20f * cloud + 0.05f * grain;
    return glm::mix(glm::vec3(light) * glm::vec3(0.98f, 1.0f, 1.03f), glm::vec3(1),
                    0.8f * cuts(u, y, 26, 0.004f, 5));
  });
}

Image gun_wood() {
  return painted([](float u, float y) {
    const float x = there_and_back(u);
    constexpr float TURN = 2 * std::numbers::pi_v<float>;
    const float warp = layered_noise(x * 2, y * 8, 8, 3, 61);
    const float rings = 0.5f + 0.5f * std::sin(TURN * (11 * y + 2.4f * warp));
    const float pores = std::pow(layered_noise(x * 6, y * 128, 128, 1, 62), 3.0f);
    const glm::vec3 wood = glm::mix(glm::vec3(0.60f, 0.52f, 0.46f), glm::vec3(1.0f, 0.97f, 0.92f),
                                    0.25f + 0.75f * rings * (0.6f + 0.4f * warp));
    return wood * (1.04f - 0.75f * pores) * (1 - 0.35f * cuts(u, y, 9, 0.004f, 63));
  });
}

Image gun_paint() {
  return painted([](float x, float y) {
    const float grain = value_noise(x * 128, y * 128, 128, 71), cloud = layered_noise(x * 5, y * 5, 5, 4, 72);
    const float light = 0.74f + 0.16f * cloud + 0.10f * grain;
    return glm::vec3(light + 0.14f * cuts(x, y, 14, 0.004f, 73));
  });
}

}  // namespace zrv::assets
