#include "client/effects/water_stream.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace zrv {

void add_water_stream(Surface& water, const Vec3f& from, const Vec3f& to, float time, int id) {
  constexpr int PARTS = 12;
  constexpr float HALF_WIDTH = 0.035f, HIGHEST = 0.6f, QUIVER = 0.25f;
  constexpr Vec3f UPWARDS{0.0f, 1.0f, 0.0f};
  const Vec3f way = to - from, across = glm::cross(way, UPWARDS);
  if (glm::length(across) < 0.001f) return;
  const Vec3f side = glm::normalize(across) * HALF_WIDTH;
  const float arch = std::min(HIGHEST, 0.12f * glm::length(way));
  std::array<Vec3f, PARTS + 1> points;
  for (int k = 0; k <= PARTS; ++k) {
    const float part = static_cast<float>(k) / PARTS;
    points[static_cast<std::size_t>(k)] = from + way * part +
                                          UPWARDS * arch * std::sin(std::numbers::pi_v<float> * part) +
                                          side * QUIVER * std::sin(24.0f * time + static_cast<float>(k + id));
  }
  for (std::size_t i = 0; i < PARTS; ++i)
    for (const Vec3f& half : {side, UPWARDS * HALF_WIDTH}) {
      const Vertex a{.position = points[i] - half}, b{.position = points[i] + half},
          c{.position = points[i + 1] + half}, d{.position = points[i + 1] - half};
      water.add_triangle(a, b, c);
      water.add_triangle(a, c, d);
    }
}

}  // namespace zrv
