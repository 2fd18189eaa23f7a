// What lies beyond the outer walls.
#include <algorithm>
#include <cmath>

#include "assets/lib/noise.h"
#include "assets/street/lamps.h"
#include "assets/street/murals.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;

void put(Scene& scene, Look look, glm::vec3 size, glm::vec3 middle, std::uint32_t colour, float yaw = 0) {
  scene.add("Skyline", look, coloured(box(size), tint(colour)), moved_to(middle, yaw));
}

// Streets go on behind their gates.
bool is_in_the_way(const ZrvMapData& map, const glm::mat4& house, float wide) {
  for (float x = -wide / 2; x <= wide / 2; x += 1) {
    const glm::vec4 at = house * glm::vec4(x, 0, 0, 1);
    if (in_gate(map, {at.x, at.z})) return true;
  }
  return false;
}

// Houses right behind the walls, low enough for the towers to be seen over them.
void add_neighbours(Scene& scene, const ZrvMapData& map, float lowest, float highest, bool with_tanks) {
  const glm::vec2 half(map.half);
  for (int side = 0; side < 4; side++) {
    const float reach = side % 2 ? half.y : half.x, far = (side % 2 ? half.x : half.y) + 11;
    int number = side * 20;
    for (float along = -reach - 6; along < reach + 6;) {
      const float wide = 9 + 8 * hash01(number, 1, 331),
                  high = glm::mix(lowest, highest, hash01(number, 2, 331));
      const glm::mat4 at = moved_to({0, 0, 0}, float(side) * PI / 2) * moved_to({along + wide / 2, 0, -far});
      along += wide;
      number++;
      if (is_in_the_way(map, at, wide)) continue;
      add_tower(scene, at, {wide - 0.6f, high, 12}, number);
      if (with_tanks && hash01(number, 3, 331) > 0.5f) {
        const glm::mat4 roof = at * moved_to({wide * 0.2f, high, 2});
        scene.add("Skyline", Look::plain, coloured(cone(1.5f, 1.5f, 2.6f, 9), tint(0x4a3626)),
                  roof * moved_to({0, 1.6f, 0}));
        scene.add("Skyline", Look::plain, coloured(cone(1.7f, 0.1f, 1.0f, 9), tint(0x2c2620)),
                  roof * moved_to({0, 4.2f, 0}));
        for (const glm::vec2 leg : {glm::vec2(-1, -1), {1, -1}, {-1, 1}, {1, 1}})
          scene.add("Skyline", Look::plain, coloured(box({0.16f, 1.7f, 0.16f}), tint(0x24221f)),
                    roof * moved_to({leg.x, 0.8f, leg.y}));
      }
    }
  }
}

// The tank of the steam engines on its high legs.
void add_water_tower(Scene& scene, glm::vec3 at) {
  const auto part = [&](Mesh mesh, glm::vec3 where, std::uint32_t colour) {
    scene.add("Skyline", Look::plain, coloured(std::move(mesh), tint(colour)), moved_to(at + where));
  };
  for (const glm::vec2 leg : {glm::vec2(-1, -1), {1, -1}, {-1, 1}, {1, 1}})
    part(box({0.5f, 14, 0.5f}), {leg.x * 2.6f, 7, leg.y * 2.6f}, 0x3a3230);
  for (const float y : {4.5f, 9.5f}) part(box({5.6f, 0.3f, 5.6f}), {0, y, 0}, 0x2c2624);
  part(cylinder(4.4f, 7, 14), {0, 14, 0}, 0x8a4a34);
  for (const float y : {14.4f, 17.4f, 20.4f}) part(cylinder(4.48f, 0.2f, 14), {0, y, 0}, 0x5a3226);
  part(cone(4.7f, 0.3f, 2.6f, 14), {0, 21, 0}, 0x4a3a38);
  scene.add("Skyline", Look::red, ball({0.35f, 0.35f, 0.35f}, 6, 4), moved_to(at + glm::vec3(0, 24, 0)));
}

// Locomotives take their coal below it.
void add_coal_stage(Scene& scene, glm::vec3 at) {
  const auto part = [&](Look look, glm::vec3 size, glm::vec3 where, std::uint32_t colour) {
    put(scene, look, size, at + where, colour);
  };
  for (const glm::vec2 leg : {glm::vec2(-1, -1), {1, -1}, {-1, 1}, {1, 1}})
    part(Look::concrete, {1.2f, 8, 1.2f}, {leg.x * 4.4f, 4, leg.y * 3}, 0x8a8078);
  part(Look::concrete, {11, 9, 8}, {0, 12.5f, 0}, 0xa89a8a);
  part(Look::plain, {11.6f, 0.5f, 8.6f}, {0, 17.2f, 0}, 0x4a3a34);
  part(Look::plain, {5, 3, 5}, {2, 18.9f, 0}, 0x6a3a2c);
  part(Look::plain, {5.6f, 0.3f, 5.6f}, {2, 20.5f, 0}, 0x3a2c28);
  for (const float x : {-2.6f, 2.6f}) part(Look::metal, {1.4f, 2.4f, 1.6f}, {x, 6.9f, -3.4f}, 0x5a4a40);
  scene.add("Skyline", Look::murals, decal({9.6f, 1.2f}, label(Label::coal)),
            moved_to(at + glm::vec3(0, 13.5f, -4.03f), PI), true);
  scene.add("Skyline", Look::warm, box({9, 0.12f, 0.1f}), moved_to(at + glm::vec3(0, 14.5f, -4.1f)));
}

// A crane for containers, its boom over the water.
void add_crane(Scene& scene, const glm::mat4& at) {
  const auto part = [&](glm::vec3 size, glm::vec3 middle, std::uint32_t colour) {
    scene.add("Skyline", Look::plain, coloured(box(size), tint(colour)), at * moved_to(middle));
  };
  for (const float x : {-6.0f, 6.0f})
    for (const float z : {-5.0f, 5.0f}) part({1, 26, 1}, {x, 13, z}, 0xc8502a);
  for (const float y : {10.0f, 25.5f}) {
    for (const float z : {-5.0f, 5.0f}) part({13, 1, 1}, {0, y, z}, 0xc8502a);
    for (const float x : {-6.0f, 6.0f}) part({1, 1, 9}, {x, y, 0}, 0xa84424);
  }
  part({2.2f, 1.8f, 52}, {0, 27, 9}, 0xd8602f);
  part({1, 14, 1}, {0, 34, -3}, 0xc8502a);
  part({3, 3, 4}, {0, 24.6f, 12}, 0xd8d4cc);
  for (const glm::vec3 lamp : {glm::vec3(0, 41.3f, -3), {0, 28.3f, 34}, {0, 28.3f, -16}})
    scene.add("Skyline", Look::red, ball({0.45f, 0.45f, 0.45f}, 6, 4), at * moved_to(lamp));
  for (const float z : {-2.0f, 6.0f, 20.0f})
    scene.add("Skyline", Look::white, box({1.2f, 0.3f, 0.5f}), at * moved_to({0, 25.9f, z}));
}

// A ship with its load, lit like a house.
void add_ship(Scene& scene, glm::vec3 at) {
  put(scene, Look::plain, {78, 9, 13}, at + glm::vec3(0, 4.5f, 0), 0x2c1c24);
  put(scene, Look::plain, {78.2f, 0.6f, 13.2f}, at + glm::vec3(0, 8.6f, 0), 0xd8d4cc);
  put(scene, Look::plain, {8, 13, 12}, at + glm::vec3(-31, 15, 0), 0xd0d4d8);
  for (int deck = 0; deck < 4; deck++)
    scene.add("Skyline", Look::warm, box({6.4f, 0.7f, 12.2f}),
              moved_to(at + glm::vec3(-31, 11 + 3.0f * float(deck), 0)));
  constexpr std::uint32_t LOAD[] = {0x8a3426, 0x2a4a78, 0x3c6a50, 0x9a7a30, 0x5a2f5a};
  for (int stack = 0; stack < 8; stack++)
    for (int level = 0; level < 1 + int(3 * hash01(stack, 1, 341)); level++)
      put(scene, Look::plain, {6, 2.5f, 11},
          at + glm::vec3(-20 + 6.6f * float(stack), 10.3f + 2.6f * float(level), 0),
          LOAD[std::size_t(hash01(stack, level, 342) * 4.99f)]);
}

void add_harbour(Scene& scene, glm::vec2 half) {
  put(scene, Look::metal, {420, 0.1f, 160}, {0, 0.06f, half.y + 88}, 0x0c1626);
  put(scene, Look::concrete, {2 * half.x + 30, 0.5f, 6}, {0, 0.25f, half.y + 5}, 0x7a828c);
  for (const float x : {-34.0f, 4.0f, 41.0f}) add_crane(scene, moved_to({x, 0, half.y + 9}));
  add_ship(scene, {20, 0, half.y + 42});
  // Lights of the far shore lie on the water.
  for (int i = 0; i < 26; i++)
    scene.add("Skyline", i % 3 ? Look::warm : Look::white, box({0.5f, 0.05f, 14 + 10 * hash01(i, 1, 343)}),
              moved_to({-150 + 12 * float(i) + 5 * hash01(i, 2, 343), 0.14f, half.y + 120}));
}

// Sunk fields between the girders, each with the shade of its years.
void add_fields(Scene& scene, glm::vec2 low, glm::vec2 high, float under) {
  constexpr float EACH = 5.5f, RIB = 0.3f;
  const glm::ivec2 count(glm::round((high - low) / EACH));
  const glm::vec2 each = (high - low) / glm::vec2(count);
  for (int x = 0; x < count.x; x++)
    for (int z = 0; z < count.y; z++) {
      const glm::vec2 middle = low + (glm::vec2(x, z) + 0.5f) * each;
      const float shade = 0.85f + 0.25f * hash01(x, z, 345);
      scene.add("Skyline", Look::plain, coloured(box({each.x, 0.1f, each.y}), tint(0x8a8078, shade)),
                moved_to({middle.x, under + 0.25f, middle.y}));
      if ((x + 2 * z) % 4 == 0)  // frosted panes with a light behind them
        scene.add("Skyline", Look::milk, box({0.56f * each.x, 0.06f, 0.56f * each.y}),
                  moved_to({middle.x, under + 0.19f, middle.y}));
    }
  for (int x = 0; x <= count.x; x++)
    put(scene, Look::plain, {RIB, 0.3f, high.y - low.y},
        {low.x + each.x * float(x), under + 0.1f, (low.y + high.y) / 2}, 0x4c4a50);
  for (int z = 0; z <= count.y; z++)
    put(scene, Look::plain, {high.x - low.x, 0.24f, RIB},
        {(low.x + high.x) / 2, under + 0.12f, low.y + each.y * float(z)}, 0x4c4a50);
}

// One roof over all, with girders and a strip of glass over the promenade.
void add_roof(Scene& scene, glm::vec2 half, float height) {
  const float under = height + 1.4f;
  for (const float side : {-1.0f, 1.0f}) {
    const float inner = side * 6, outer = side * (half.x + 1);
    add_fields(scene, {std::min(inner, outer), -half.y - 1}, {std::max(inner, outer), half.y + 1}, under);
  }
  put(scene, Look::plain, {12, 0.1f, 2 * half.y + 4}, {0, under + 2.4f, 0}, 0x18264c);
  for (const float side : {-1.0f, 1.0f}) {
    put(scene, Look::plain, {0.2f, 2.4f, 2 * half.y + 4}, {side * 6, under + 1.2f, 0}, 0x8a8e98);
    scene.add("Skyline", Look::cyan, box({0.08f, 0.1f, 2 * half.y}),
              moved_to({side * 5.85f, under + 0.2f, 0}));
  }
  for (int i = 0; i < 60; i++)  // stars behind the glass
    scene.add(
        "Skyline", i % 3 ? Look::moon : Look::white, box(glm::vec3(0.03f + 0.05f * hash01(i, 1, 349))),
        moved_to({11 * (hash01(i, 2, 349) - 0.5f), under + 2.3f, 2 * half.y * (hash01(i, 3, 349) - 0.5f)}));
  for (float z = 4 - half.y; z < half.y; z += 7)
    put(scene, Look::metal, {12, 0.2f, 0.2f}, {0, under + 2.2f, z}, 0x4a505a);
  for (const float side : {-1.0f, 1.0f}) {
    put(scene, Look::plain, {2 * half.x + 4, 2, 0.4f}, {0, height + 0.9f, side * (half.y + 0.2f)}, 0x8a8580);
    put(scene, Look::plain, {0.4f, 2, 2 * half.y + 4}, {side * (half.x + 0.2f), height + 0.9f, 0}, 0x8a8580);
  }
}

// A moon of glass hangs over the middle, which it lights. The colours of land and sea lie side by side in the
// picture, so the coast runs where the place in it crosses from one to the other.
void add_moon_globe(Scene& scene, glm::vec3 at) {
  constexpr float RADIUS = 2.1f;
  const auto colour_of = [](Look look) { return swatch(int(look) - int(Look::count)); };
  Mesh globe = ball(glm::vec3(RADIUS), 34, 22);
  for (Vertex& v : globe.vertices) {
    const glm::vec3 p = v.at * 0.8f + 20.0f;
    const float deep = layered_noise(p.x + 0.6f * p.z, p.y + 0.5f * p.z, 64, 3, 347);
    v.uv = glm::mix(colour_of(Look::moon), colour_of(Look::sea),
                    std::clamp(0.5f + 4 * (deep - 0.55f), 0.0f, 1.0f));
  }
  scene.add("Skyline", Look::rooms, globe, moved_to(at), true);
  for (const float side : {-1.0f, 1.0f})
    put(scene, Look::metal, {0.03f, 3, 0.03f}, at + glm::vec3(0, RADIUS + 1.4f, side * 0.3f), 0x8a8e98);
  scene.lamp("LampMoonlight", glow(0xb4ccff, 11, 18), at - glm::vec3(0, RADIUS + 0.2f, 0));
}

}  // namespace

void add_horizon(Scene& scene, const ZrvMapData& map, const Setting& setting) {
  const glm::vec2 half(map.half);
  switch (setting.beyond) {
    case Setting::Beyond::ceiling:
      add_roof(scene, half, float(map.wall_height));
      add_moon_globe(scene, {0, map.wall_height + 1.6, 0});
      break;  // the city is seen through the gates
    case Setting::Beyond::harbour:
      add_harbour(scene, half);
      break;
    case Setting::Beyond::roofs:
      add_neighbours(scene, map, 7, 19, true);
      break;
    case Setting::Beyond::rails:
      add_neighbours(scene, map, 5, 9, false);
      add_water_tower(scene, {24, 0, -half.y - 9});
      add_coal_stage(scene, {-24, 0, half.y + 8});
      break;
    case Setting::Beyond::city:
      add_neighbours(scene, map, 8, 15, false);
      break;
  }
  add_towers(scene, std::max(half.x, half.y) + 48);
}

}  // namespace zrv::assets
