#include <cmath>
#include <glm/geometric.hpp>

#include "assets/lib/noise.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {

Mesh picture(glm::vec2 size, glm::vec4 part) {
  return decal(size, {part.x, part.y, part.z - part.x, part.w - part.y});
}

Mesh before_wall(const Mesh& whole) {
  Mesh seen = whole;
  seen.triangles.clear();
  for (std::size_t i = 0; i < whole.triangles.size(); i += 3) {
    const auto at = [&](std::size_t k) { return whole.vertices[whole.triangles[i + k]].at; };
    const glm::vec3 normal = glm::normalize(glm::cross(at(1) - at(0), at(2) - at(0)));
    if (normal.z > -0.5f && std::abs(normal.y) < 0.5f)
      seen.triangles.insert(seen.triangles.end(), whole.triangles.begin() + std::ptrdiff_t(i),
                            whole.triangles.begin() + std::ptrdiff_t(i) + 3);
  }
  return seen;
}

void add_window(Scene& scene, const glm::mat4& at, glm::vec2 size, int number) {
  const auto part = [&](Look look, glm::vec3 extent, glm::vec3 middle, std::uint32_t colour) {
    scene.add("Street", look, coloured(before_wall(box(extent)), tint(colour)), at * moved_to(middle));
  };
  const float y = size.y / 2;
  part(Look::plain, {size.x + 0.16f, size.y + 0.16f, 0.05f}, {0, y, 0.01f}, 0xcfc6b4);
  scene.add("Street", Look::plain, coloured(box({size.x + 0.3f, 0.07f, 0.12f}), tint(0xb0aaa0)),
            at * moved_to({0, -0.06f, 0.04f}));
  if (hash01(number, 3, 321) < 0.62f) {
    scene.add("Street", Look::rooms, picture(size, room(int(hash01(number, 5, 321) * ROOMS))),
              at * moved_to({0, y, 0.045f}), true);
  } else {  // the sky lies on its upper part
    Mesh pane = decal(size, {});
    for (Vertex& v : pane.vertices) v.colour = v.at.y > 0 ? tint(0x5a6688) : tint(0x10141e);
    scene.add("Street", Look::metal, pane, at * moved_to({0, y, 0.045f}));
  }
  part(Look::plain, {0.05f, size.y, 0.02f}, {0, y, 0.05f}, 0xcfc6b4);
}

void add_shop_window(Scene& scene, const glm::mat4& at, glm::vec2 size, int number) {
  scene.add("Things", Look::metal, coloured(box({size.x + 0.16f, size.y + 0.16f, 0.06f}), tint(0x2a2e34)),
            at);
  scene.add("Street", Look::rooms, picture(size, shop(number % SHOPS)), at * moved_to({0, 0, 0.035f}), true);
  scene.spill({.colour = to_linear(hex(0xffd2a0)), .intensity = 1.1f * size.x, .range = 5},
              at * glm::vec4(0, 0.3f, 0.9f, 1));
}

}  // namespace zrv::assets
