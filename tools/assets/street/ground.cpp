#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/noise.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

// A flat piece lying just above the asphalt.
void paint(Scene& scene, glm::vec2 middle, glm::vec2 size, std::uint32_t colour, float yaw = 0) {
  scene.add("Markings", Look::plain, coloured(box({size.x, 0.006f, size.y}), tint(colour, 0.75f)),
            moved_to({middle.x, 0.008f, middle.y}, yaw));
}

void crossing(Scene& scene, glm::vec2 middle, float width, bool along_x) {
  for (float at = -width / 2; at <= width / 2; at += 1.1f)
    paint(scene, middle + (along_x ? glm::vec2(at, 0) : glm::vec2(0, at)),
          along_x ? glm::vec2(0.55f, 2.2f) : glm::vec2(2.2f, 0.55f), 0xb9b8ac);
}

void manhole(Scene& scene, glm::vec2 at) {
  scene.add("Street", Look::metal, coloured(cylinder(0.42f, 0.012f, 18), tint(0x3b3f44)),
            moved_to({at.x, 0, at.y}));
  for (int i = -2; i <= 2; i++)
    scene.add("Street", Look::metal,
              coloured(box({0.6f - 0.1f * std::abs(float(i)), 0.006f, 0.05f}), tint(0x6a7078)),
              moved_to({at.x, 0.014f, at.y + 0.12f * float(i)}));
}

void drain(Scene& scene, glm::vec2 at) {
  scene.add("Street", Look::plain, coloured(box({0.9f, 0.008f, 0.5f}), tint(0x08090b)),
            moved_to({at.x, 0.006f, at.y}));
  for (int i = 0; i < 7; i++)
    scene.add("Street", Look::metal, coloured(box({0.06f, 0.012f, 0.5f}), tint(0x4a5056)),
              moved_to({at.x - 0.39f + 0.13f * float(i), 0.01f, at.y}));
}

}  // namespace

void add_ground(Scene& scene, const ZrvMapData& map) {
  // Fine enough for patches of older and newer asphalt, which hide that the picture repeats.
  constexpr float STEP = 4;
  constexpr int X = 30, Z = 26;
  Mesh ground;
  for (int z = -Z; z <= Z; z++)
    for (int x = -X; x <= X; x++) {
      Vertex v;
      v.at = {float(x) * STEP, 0, float(z) * STEP};
      const float patch = layered_noise(float(x + X) * 0.37f, float(z + Z) * 0.37f, 64, 3, 121);
      v.colour = glm::vec4(glm::vec3(0.62f + 0.76f * patch), 1);
      ground.vertices.push_back(v);
    }
  constexpr auto ACROSS = std::uint32_t(2 * X + 1);
  for (std::uint32_t z = 0; z < 2 * Z; z++)
    for (std::uint32_t x = 0; x < 2 * X; x++) {
      const std::uint32_t a = z * ACROSS + x, b = a + ACROSS;
      ground.triangles.insert(ground.triangles.end(), {a, b, b + 1, a, b + 1, a + 1});
    }
  scene.add("Ground", Look::asphalt, ground);

  // The drive-by street: two lanes, broken middle line, crossings where the streets meet.
  const float length = float(map.half.y) - 1;
  for (float z = 9.5f; z < length - 1; z += 3.4f)
    for (const float side : {-1.0f, 1.0f}) paint(scene, {0, side * z}, {0.14f, 1.9f}, 0xd0a23c);
  for (const float side : {-1.0f, 1.0f}) {
    crossing(scene, {0, side * 6.6f}, 12.5f, true);
    crossing(scene, {side * 10.2f, 0}, 7.8f, false);
    paint(scene, {side * 7.3f, side * 9.0f}, {6.2f, 0.35f}, 0xb9b8ac);  // where cars wait
    for (float z = 10.5f; z < length; z += 0.01f + 23) drain(scene, {side * 9.9f, side * z});
  }
  for (const glm::vec2 at : {glm::vec2(-3, -14), {3, 18}, {-24, 3}, {30, -2}}) manhole(scene, at);
}

}  // namespace zrv::assets
