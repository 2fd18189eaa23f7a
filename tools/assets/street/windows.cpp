#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <utility>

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
  scene.add("Street", Look::plain, coloured(before_wall(box({0.05f, size.y, 0.02f})), thin(0xcfc6b4)),
            at * moved_to({0, y, 0.05f}));
}

void add_display(Scene& scene, const glm::mat4& at, glm::vec2 size, float deep, int number) {
  // Where the foremost things begin in each shop's picture: they stand halfway to the pane.
  constexpr std::array<float, SHOPS> COUNTERS{0.835f, 0.7f, 1, 0.44f, 1, 0.485f, 0.62f, 0.72f};
  const glm::vec4 part = shop(number % SHOPS);
  const float counter = COUNTERS[std::size_t(number % SHOPS)], x = size.x / 2, y = size.y / 2,
              step = y - counter * size.y, before = -deep / 2;
  Mesh seen;
  // Corners as the viewer sees them, from the lower left one on; what each shows as parts of the picture.
  const auto side = [&](const std::array<glm::vec3, 4>& corners, glm::vec2 low, glm::vec2 high) {
    const auto first = std::uint32_t(seen.vertices.size());
    const std::array places{low, glm::vec2(high.x, low.y), high, glm::vec2(low.x, high.y)};
    for (std::size_t i = 0; i < 4; i++)
      seen.vertices.push_back(
          {.at = corners[i],
           .uv = {glm::mix(part.x, part.z, places[i].x), glm::mix(part.y, part.w, places[i].y)}});
    for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) seen.triangles.push_back(first + corner);
  };
  side({{{-x, step, -deep}, {x, step, -deep}, {x, y, -deep}, {-x, y, -deep}}}, {0, counter}, {1, 0});
  if (counter < 1) {
    side({{{-x, -y, before}, {x, -y, before}, {x, step, before}, {-x, step, before}}}, {0, 1}, {1, counter});
    side({{{-x, step, before}, {x, step, before}, {x, step, -deep}, {-x, step, -deep}}}, {0, counter + 0.01f},
         {1, counter});
  }
  // Its sides continue the edges of the picture.
  side({{{-x, -y, 0}, {-x, -y, -deep}, {-x, y, -deep}, {-x, y, 0}}}, {0.03f, 1}, {0, 0});
  side({{{x, -y, -deep}, {x, -y, 0}, {x, y, 0}, {x, y, -deep}}}, {1, 1}, {0.97f, 0});
  side({{{-x, y, -deep}, {x, y, -deep}, {x, y, 0}, {-x, y, 0}}}, {0, 0}, {1, 0.008f});
  side({{{-x, -y, 0}, {x, -y, 0}, {x, -y, -deep}, {-x, -y, -deep}}}, {0, 1}, {1, 0.99f});
  scene.add("Street", Look::rooms, seen, at, true);
}

void add_shop_window(Scene& scene, const glm::mat4& at, glm::vec2 size, float deep, int number) {
  // The display stands before the sides of the opening, and reaches into the frame.
  constexpr float INTO = 0.045f;
  add_display(scene, at * moved_to({0, 0, INTO}), size - 0.048f, deep + INTO, number);
  const glm::vec2 half = size / 2.0f;
  const auto bar = [&](glm::vec3 extent, glm::vec2 middle, bool seen_from_below = false) {
    scene.add("Things", Look::metal,
              coloured(seen_from_below ? box(extent) : before_wall(box(extent)), tint(0x3a3f46)),
              at * moved_to({middle, extent.z / 2 - 0.03f}));
  };
  for (const float end : {-1.0f, 1.0f}) {
    bar({0.08f, size.y + 0.16f, 0.1f}, {end * (half.x + 0.02f), 0});
    bar({size.x - 0.04f, 0.08f, 0.08f}, {0, end * (half.y + 0.02f)}, end < 0);
  }
  const int panes = int(size.x / 1.25f);
  for (int i = 1; i < panes; i++) bar({0.05f, size.y, 0.06f}, {size.x * (float(i) / float(panes) - 0.5f), 0});
  scene.spill({.colour = to_linear(hex(0xffd2a0)), .intensity = 1.1f * size.x, .range = 5},
              at * glm::vec4(0, 0.3f, 0.9f, 1));
}

void add_pierced_wall(Scene& scene, Look look, const glm::mat4& at, const Stretch& wall, float thick,
                      glm::vec4 colour, std::vector<Opening> openings, bool has_doors) {
  const auto fill = [&](float from, float to, float low, float high) {
    if (to - from < 0.01f || high - low < 0.01f) return;
    const Mesh block = box({to - from, high - low, thick});
    const bool end = has_doors && (from == wall.from || to == wall.to);
    scene.add("Things", look, coloured(end ? block : before_wall(block), colour),
              at * moved_to({(from + to) / 2, (low + high) / 2, -thick / 2}));
  };
  std::ranges::sort(openings, {}, [](const Opening& o) { return std::pair(o.middle.y, o.middle.x); });
  float low = wall.low;
  for (std::size_t i = 0; i < openings.size();) {
    const float foot = openings[i].middle.y - openings[i].size.y / 2, head = foot + openings[i].size.y;
    fill(wall.from, wall.to, low, foot);
    float from = wall.from;
    for (const float row = openings[i].middle.y; i < openings.size() && openings[i].middle.y == row; i++) {
      fill(from, openings[i].middle.x - openings[i].size.x / 2, foot, head);
      from = openings[i].middle.x + openings[i].size.x / 2;
    }
    fill(from, wall.to, foot, head);
    low = head;
  }
  fill(wall.from, wall.to, low, wall.high);
}

}  // namespace zrv::assets
