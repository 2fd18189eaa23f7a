#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/lib/noise.h"
#include "assets/street/street.h"

namespace zrv::assets {

void paint(Scene& scene, glm::vec2 middle, glm::vec2 size, std::uint32_t colour, float yaw, int coat) {
  scene.add("Markings", Look::plain, coloured(box({size.x, 0.006f, size.y}), tint(colour, 0.75f)),
            moved_to({middle.x, 0.0155f + 0.004f * float(coat), middle.y}, yaw));
}

namespace {

void crossing(Scene& scene, glm::vec2 middle, float width, bool along_x) {
  for (float at = -width / 2; at <= width / 2; at += 1.1f)
    paint(scene, middle + (along_x ? glm::vec2(at, 0) : glm::vec2(0, at)),
          along_x ? glm::vec2(0.55f, 2.2f) : glm::vec2(2.2f, 0.55f), 0xb9b8ac);
}

void manhole(Scene& scene, glm::vec2 at) {
  scene.add("Markings", Look::plain, coloured(cylinder(0.42f, 0.012f, 18), tint(0x3b3f44)),
            moved_to({at.x, 0, at.y}));
  for (int i = -2; i <= 2; i++)
    scene.add("Markings", Look::plain,
              coloured(box({0.6f - 0.1f * std::abs(float(i)), 0.006f, 0.05f}), tint(0x6a7078)),
              moved_to({at.x, 0.014f, at.y + 0.12f * float(i)}));
}

void drain(Scene& scene, glm::vec2 at) {
  scene.add("Markings", Look::plain, coloured(box({0.9f, 0.008f, 0.5f}), tint(0x08090b)),
            moved_to({at.x, 0.006f, at.y}));
  for (int i = 0; i < 7; i++)
    scene.add("Markings", Look::plain, coloured(box({0.06f, 0.012f, 0.5f}), tint(0x4a5056)),
              moved_to({at.x - 0.39f + 0.13f * float(i), 0.01f, at.y}));
}

// Slabs from `low` to `high` on the plan with kerbstones along the given sides, which are seen against a dark
// gutter.
void pavement(Scene& scene, glm::vec2 low, glm::vec2 high, glm::vec2 kerb_low, glm::vec2 kerb_high) {
  constexpr float KERB = 0.16f, TOP = 0.024f;
  const auto lay = [&](Look look, glm::vec2 from, glm::vec2 to, float top, glm::vec4 colour) {
    const glm::vec2 size = to - from, middle = (from + to) / 2.0f;
    scene.add(look == Look::paving ? "Ground" : "Markings", look,
              coloured(box({size.x, top, size.y}), colour), moved_to({middle.x, top / 2, middle.y}));
  };
  lay(Look::paving, low, high, TOP, glm::vec4(1));
  for (const int axis : {0, 1}) {
    const auto edge = [&](float outer, float way) {
      glm::vec2 from = low - KERB * kerb_low, to = high + KERB * kerb_high, gutter_from, gutter_to;
      from[axis] = std::min(outer, outer + way * KERB);
      to[axis] = std::max(outer, outer + way * KERB);
      lay(Look::plain, from, to, TOP + 0.012f, tint(0x97938a));
      gutter_from = from, gutter_to = to;
      gutter_from[axis] = std::min(outer + way * KERB, outer + way * (KERB + 0.22f));
      gutter_to[axis] = std::max(outer + way * KERB, outer + way * (KERB + 0.22f));
      lay(Look::plain, gutter_from, gutter_to, 0.004f, tint(0x34363b));
    };
    if (kerb_low[axis] > 0) edge(low[axis], -1);
    if (kerb_high[axis] > 0) edge(high[axis], 1);
  }
}

void add_pavements(Scene& scene, const ZrvMapData& map) {
  constexpr float WIDE = 1.5f, ALONG_WALLS = 1.0f, GATE = 7.0f;
  for (const MapBuilding& house : map.buildings) {
    const glm::vec2 low{house.rect.x, house.rect.z},
        high = low + glm::vec2(house.rect.width, house.rect.depth);
    pavement(scene, low - WIDE, high + WIDE, glm::vec2(1), glm::vec2(1));
  }
  const glm::vec2 wall = glm::vec2(map.half) - 1.0f, inner = wall - ALONG_WALLS;
  for (const float side : {-1.0f, 1.0f}) {
    const glm::vec2 before{0, side > 0 ? 1 : 0}, behind{0, side > 0 ? 0 : 1};
    const float near_z = side > 0 ? inner.y : -wall.y, far_z = side > 0 ? wall.y : -inner.y;
    pavement(scene, {-inner.x, near_z}, {-GATE, far_z}, before, behind + glm::vec2(1, 0));
    pavement(scene, {GATE, near_z}, {inner.x, far_z}, before + glm::vec2(1, 0), behind);
    pavement(scene, {side > 0 ? inner.x : -wall.x, -wall.y}, {side > 0 ? wall.x : -inner.x, wall.y},
             {side > 0 ? 1 : 0, 0}, {side > 0 ? 0 : 1, 0});
  }
}

// Grass that finds its way between the wall and the slabs.
void add_weeds(Scene& scene, const MapRect& house) {
  const glm::vec2 middle{house.x + house.width / 2, house.z + house.depth / 2};
  Mesh weeds;
  for (const float side : {-1.0f, 1.0f})
    for (const float along : {-3.5f, 0.0f, 3.5f})
      for (int blade = 0; blade < 5; blade++) {
        const auto b = float(blade);
        const glm::vec3 tuft{middle.x + side * (float(house.width) / 2 + 0.14f), 0.025f, middle.y + along};
        const glm::vec3 foot = tuft + glm::vec3(0.025f * (b - 2), 0, 0.025f * float(blade % 2));
        const auto first = std::uint32_t(weeds.vertices.size());
        for (const glm::vec3 at :
             {foot, foot + glm::vec3(0.025f, 0, 0.025f), foot + glm::vec3(0.04f, 0.1f + 0.015f * b, -0.02f)})
          weeds.vertices.push_back({.at = at, .colour = glm::mix(tint(0x576046), tint(0x77834f), b / 8)});
        for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 1u}) weeds.triangles.push_back(first + i);
      }
  scene.add("Street", Look::plain, weeds);
}

}  // namespace

void spread_ground(Scene& scene, Look look, std::uint32_t colour) {
  // Fine enough for patches of older and newer asphalt, which hide that the picture repeats.
  constexpr float STEP = 8;
  constexpr int X = 15, Z = 13;
  Mesh ground;
  for (int z = -Z; z <= Z; z++)
    for (int x = -X; x <= X; x++) {
      Vertex v;
      v.at = {float(x) * STEP, 0, float(z) * STEP};
      const float patch = layered_noise(float(x + X) * 0.74f, float(z + Z) * 0.74f, 64, 3, 121);
      v.colour = glm::vec4(glm::vec3(tint(colour)) * (0.62f + 0.76f * patch), 1);
      ground.vertices.push_back(v);
    }
  constexpr auto ACROSS = std::uint32_t(2 * X + 1);
  for (std::uint32_t z = 0; z < 2 * Z; z++)
    for (std::uint32_t x = 0; x < 2 * X; x++) {
      const std::uint32_t a = z * ACROSS + x, b = a + ACROSS;
      ground.triangles.insert(ground.triangles.end(), {a, b, b + 1, a, b + 1, a + 1});
    }
  scene.add("Ground", look, ground);
}

void mark_zone(Scene& scene, const ZrvMapData& map, const MapZone& zone) {
  for (int i = 0; i < 12; i++) {
    const float turn = float(i) * 0.5235988f;
    const glm::vec2 at = glm::vec2(zone.at.x, zone.at.z) + 4.0f * glm::vec2(std::cos(turn), std::sin(turn));
    if (!is_indoors(map, at)) paint(scene, at, {0.4f, 0.12f}, 0xcdb66f, -turn, 1);
  }
}

bool is_indoors(const ZrvMapData& map, glm::vec2 at) {
  return std::ranges::any_of(map.buildings, [&](const MapBuilding& house) {
    const MapRect& r = house.rect;
    return at.x > r.x && at.x < r.x + r.width && at.y > r.z && at.y < r.z + r.depth;
  });
}

void add_ground(Scene& scene, const ZrvMapData& map) {
  spread_ground(scene, Look::asphalt, 0xffffff);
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
  // Lanes along the north and south walls, places to park at the ends, and ticks around each zone.
  for (const float side : {-1.0f, 1.0f}) {
    for (float x = -40; x <= 40; x += 8) paint(scene, {x, side * (length - 3)}, {3, 0.12f}, 0xcdb66f);
    for (const float z : {-28.0f, -20.0f, -12.0f, 12.0f, 20.0f, 28.0f})
      paint(scene, {side * (float(map.half.x) - 3), z}, {4, 0.12f}, 0xcdb66f);
  }
  for (const MapZone& zone : map.zones) mark_zone(scene, map, zone);
  add_pavements(scene, map);
  for (const MapBuilding& house : map.buildings) add_weeds(scene, house.rect);
  for (const glm::vec2 at : {glm::vec2(-3, -14), {3, 18}, {-24, 3}, {30, -2}}) manhole(scene, at);
}

}  // namespace zrv::assets
