// What stands in shops and halls.
#include <algorithm>
#include <array>
#include <glm/gtc/matrix_transform.hpp>
#include <utility>

#include "assets/lib/noise.h"
#include "assets/street/murals.h"
#include "assets/street/prop.h"
#include "assets/street/setting.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

constexpr std::uint32_t GOODS[] = {0xb03a2a, 0x2f6c9a, 0xcf9a30, 0x4a7d50, 0xe4dcc8, 0x7a4a78};

}  // namespace

void ware(const Prop& p, Look look, glm::vec3 size, glm::vec3 foot, glm::vec4 paint, glm::vec2 beside) {
  const float front = foot.z < 0 ? -size.z / 2 : size.z / 2, x = size.x / 2;
  Mesh seen;
  for (const float y : {0.0f, size.y})
    for (const glm::vec3 at : {glm::vec3(-x, y, -front), {-x, y, front}, {x, y, front}, {x, y, -front}})
      seen.vertices.push_back({.at = at});
  seen.triangles = {1, 2, 6, 1, 6, 5, 5, 6, 7, 5, 7, 4};
  if (beside.x < size.y) seen.triangles.insert(seen.triangles.end(), {0, 1, 5, 0, 5, 4});
  if (beside.y < size.y) seen.triangles.insert(seen.triangles.end(), {2, 3, 7, 2, 7, 6});
  if (front < 0)
    for (std::size_t i = 0; i < seen.triangles.size(); i += 3)
      std::swap(seen.triangles[i], seen.triangles[i + 1]);
  p.put(look, seen, foot, paint);
}

void goods(const Prop& p, glm::vec3 from, float length, float high, float deep, int seed) {
  const auto tall = [&](int i) { return high * (0.55f + 0.4f * hash01(i, seed, 302)); };
  const float end = length - 0.2f;
  float x = 0.05f;
  for (int i = 0; x < end; i++) {
    const float wide = std::min(0.14f + 0.2f * hash01(i, seed, 301), length - x);
    ware(p, Look::plain, {wide - 0.02f, tall(i), deep}, from + glm::vec3(x + wide / 2, 0, 0),
         tint(GOODS[std::size_t(hash01(i, seed, 303) * 5.99f)], 0.8f),
         {i > 0 ? tall(i - 1) : 0, x + wide < end ? tall(i + 1) : 0});
    x += wide;
  }
}

// Washing machines back to back.
void washers(const Prop& p) {
  const glm::vec3 s = p.size;
  constexpr float EACH = 0.6f;
  const int machines = int(s.x / EACH + 0.1f);
  p.block(Look::plain, {s.x, s.y, s.z - 0.06f}, {0, s.y / 2, 0}, p.colour, 0.02f);
  for (int i = 0; i < machines; i++)
    for (const float side : {-1.0f, 1.0f}) {
      const Prop front{
          p.scene,
          p.at * moved_to({(float(i) - float(machines - 1) / 2) * EACH, 0, side * (s.z / 2 - 0.03f)},
                          side > 0 ? 0 : 3.14159265f),
          s, p.colour};
      front.block(Look::plain, {EACH - 0.03f, s.y - 0.1f, 0.02f}, {0, s.y / 2, 0.005f}, tint(0xb4bac0));
      front.put(Look::metal, ball({0.2f, 0.2f, 0.05f}, 14, 4), {0, s.y * 0.46f, 0.015f}, tint(0xd0d4d8));
      front.put(Look::metal, ball({0.14f, 0.14f, 0.06f}, 12, 4), {0, s.y * 0.46f, 0.02f}, tint(0x24506a));
      front.block(Look::plain, {EACH - 0.08f, 0.13f, 0.02f}, {0, s.y - 0.15f, 0.02f}, tint(0x2c3640));
      p.scene.add("Street", i % 3 ? Look::green : Look::red, box({0.05f, 0.03f, 0.01f}),
                  front.at * moved_to({0.16f, s.y - 0.15f, 0.035f}));
    }
}

// Machines to lose coins in, low enough to shoot over.
void arcade(const Prop& p) {
  constexpr std::uint32_t COLOURS[] = {0xb02a5a, 0x2a5ab0, 0xd08a1e};
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x, s.y - 0.06f, s.z - 0.1f}, {0, (s.y - 0.06f) / 2, 0}, tint(0x1c1a24));
  for (int i = 0; i < 3; i++) {
    const float x = (float(i) - 1) * s.x / 3;
    p.block(Look::plain, {s.x / 3 - 0.06f, 0.06f, s.z}, {x, s.y - 0.03f, 0}, tint(COLOURS[i]));
    for (const float side : {-1.0f, 1.0f}) {
      const glm::mat4 front = p.at * moved_to({x, 0, side * (s.z / 2 - 0.05f)}, side > 0 ? 0 : 3.14159265f);
      const glm::vec4 part = shop(6);  // a part of one screen each
      const float left = glm::mix(part.x, part.z, 0.03f + 0.196f * float(i)),
                  wide = (part.z - part.x) * 0.16f;
      p.scene.add(
          "Street", Look::rooms,
          decal({0.56f, 0.42f}, {left, glm::mix(part.y, part.w, 0.13f), wide, (part.w - part.y) * 0.36f}),
          front * moved_to({0, s.y - 0.36f, 0.012f}), true);
      p.scene.add("Things", Look::plain, coloured(box({s.x / 3 - 0.06f, 0.08f, 0.06f}), tint(COLOURS[i])),
                  front * moved_to({0, s.y * 0.42f, 0.02f}));
      p.scene.add("Street", i % 2 ? Look::cyan : Look::pink, box({0.03f, s.y - 0.2f, 0.02f}),
                  front * moved_to({s.x / 6 - 0.03f, s.y / 2, 0.01f}));
    }
  }
}

void inner_wall(const Prop& p) {
  constexpr float RAIL = 1.05f;
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x - 0.03f, s.y, s.z}, {0, s.y / 2, 0}, tint(0xc9a878, 0.8f));
  p.block(Look::plain, {s.x - 0.01f, RAIL, s.z + 0.005f}, {0, RAIL / 2, 0}, tint(0x7a4f3a, 0.8f));
  p.block(Look::plain, {s.x + 0.01f, 0.07f, s.z + 0.02f}, {0, RAIL, 0}, tint(0x4a3020));
  for (const float side : {-1.0f, 1.0f})
    furnish_wall(p.scene, p.at * moved_to({side * s.x / 2, 0, 0}, side * 1.5707963f),
                 {.length = s.z, .height = s.y, .outer = false}, Setting::Rooms::homes,
                 int(s.z * 10) + int(side));
}

void counter(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x - 0.08f, s.y - 0.08f, s.z - 0.08f}, {0, (s.y - 0.08f) / 2, 0}, p.colour);
  p.block(Look::plain, {s.x - 0.04f, 0.14f, s.z - 0.04f}, {0, 0.07f, 0}, tint(0x1c1a1c));
  p.block(Look::metal, {s.x, 0.08f, s.z}, {0, s.y - 0.04f, 0}, tint(0x8a7664), 0.02f);
  for (const float z : {-1.0f, 1.0f}) {
    for (int i = 0; i < 4; i++)
      p.block(Look::plain, {s.x / 4 - 0.1f, s.y - 0.42f, 0.03f},
              {(float(i) - 1.5f) * (s.x - 0.1f) / 4, s.y / 2 + 0.02f, z * (s.z / 2 - 0.03f)},
              p.colour * glm::vec4(1.35f, 1.35f, 1.35f, 1));
    p.block(Look::warm, {s.x - 0.1f, 0.035f, 0.02f}, {0, s.y - 0.11f, z * (s.z / 2 - 0.02f)}, glm::vec4(1));
  }
  // A till, and what somebody has left standing.
  constexpr std::uint32_t GLASS[] = {0x8a4a14, 0x2f6a3c, 0xd8d4cc, 0xb03a2a};
  const int number = place_number(p);
  const float till = number % 2 ? 0.6f : -0.6f;
  p.block(Look::plain, {0.32f, 0.14f, 0.3f}, {till, s.y + 0.07f, 0}, tint(0x2a2e34), 0.02f);
  p.block(Look::green, {0.16f, 0.05f, 0.012f}, {till, s.y + 0.1f, 0.153f}, glm::vec4(1));
  for (int i = 0; i < 6; i++)
    p.put(Look::metal, cone(0.035f, 0.02f, 0.08f + 0.12f * hash01(i, number, 477), 7),
          {0.16f * float(i) - 0.3f - till / 2, s.y, 0.3f * (hash01(i, number, 478) - 0.5f)},
          tint(GLASS[(i + number) % 4]));
}

// Felt between rims of wood, and what has been lost on it so far.
void game_table(const Prop& p) {
  const glm::vec3 s = p.size;
  constexpr std::uint32_t CHIPS[] = {0xc8281e, 0xf0ece0, 0x2f5fc0, 0x16181c};
  p.block(Look::plain, {s.x - 0.3f, s.y - 0.1f, s.z - 0.24f}, {0, (s.y - 0.1f) / 2, 0}, tint(0x4a1c24),
          0.04f);
  p.block(Look::plain, {s.x, 0.12f, s.z}, {0, s.y - 0.07f, 0}, tint(0x7a4a2a), 0.03f);
  p.block(Look::plain, {s.x - 0.2f, 0.02f, s.z - 0.2f}, {0, s.y - 0.005f, 0}, tint(0x1f7a4a));
  for (const float z : {-1.0f, 1.0f})
    p.block(Look::amber, {s.x - 0.5f, 0.03f, 0.02f}, {0, 0.12f, z * (s.z / 2 - 0.12f)}, glm::vec4(1));
  const int number = place_number(p);
  for (int i = 0; i < 9; i++) {
    const glm::vec3 at{0.22f * float(i - 4), s.y + 0.004f, 0.2f * (hash01(i, number, 475) - 0.5f)};
    if (i % 3)
      p.put(Look::plain, cylinder(0.028f, 0.02f + 0.07f * hash01(i, number, 476), 7), at,
            tint(CHIPS[(i + number) % 4]));
    else
      p.block(Look::plain, {0.065f, 0.004f, 0.09f}, at + glm::vec3(0, 0.003f, 0.1f), tint(0xf4f0e8));
  }
}

// Machines that sell through the night, back to back.
void vending(const Prop& prop) {
  constexpr std::uint32_t COLOURS[] = {0xb8281e, 0x1f5fb0, 0xe0a020};
  const bool turned = prop.size.z > prop.size.x;
  const glm::vec3 s = turned ? glm::vec3(prop.size.z, prop.size.y, prop.size.x) : prop.size;
  const Prop p{prop.scene, prop.at * moved_to({0, 0, 0}, turned ? 1.5707963f : 0), s, prop.colour};
  const float each = s.x / 3;
  for (const float end : {-1.0f, 1.0f})
    p.scene.add("Things", Look::murals, decal({0.86f, 1.18f}, poster(place_number(p) + int(end))),
                short_side(p, end).frame * moved_to({0, 1.3f, -0.01f}), true);
  for (int i = 0; i < 3; i++) {
    const float x = each * float(i - 1);
    p.block(Look::plain, {each - 0.03f, s.y - 0.08f, s.z}, {x, s.y / 2 + 0.04f, 0}, tint(COLOURS[i]), 0.03f);
    for (const float side : {-1.0f, 1.0f}) {
      const glm::mat4 front = p.at * moved_to({x, 0, side * (s.z / 2 + 0.012f)}, side > 0 ? 0 : 3.14159265f);
      const glm::vec4 part = shop(i == 1 ? 6 : 0);
      const float left = glm::mix(part.x, part.z, 0.1f + 0.28f * float(i)), wide = (part.z - part.x) * 0.24f;
      p.scene.add("Street", Look::rooms,
                  decal({each - 0.22f, 1.25f}, {left, part.y, wide, (part.w - part.y) * 0.9f}),
                  front * moved_to({-0.04f, 1.3f, 0}), true);
      p.scene.add("Street", i == 1 ? Look::cyan : Look::warm, decal({each - 0.12f, 0.1f}, {}),
                  front * moved_to({0, s.y - 0.1f, 0}));
      p.scene.add("Things", Look::plain, coloured(box({0.4f, 0.16f, 0.01f}), tint(0x101216)),
                  front * moved_to({-0.04f, 0.4f, 0}));
      p.scene.spill({.colour = to_linear(hex(0xffe0b8)), .intensity = 1.4f, .range = 4},
                    front * glm::vec4(0, 1.2f, 0.5f, 1));
    }
  }
}

void shelf(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x, s.y, 0.08f}, {0, s.y / 2, 0}, p.colour);
  for (const float x : {-1.0f, 1.0f})
    p.block(Look::plain, {0.05f, s.y, s.z}, {x * (s.x / 2 - 0.025f), s.y / 2, 0}, p.colour);
  for (int board = 0; board <= 4; board++) {
    const float y = 0.04f + float(board) * (s.y - 0.08f) / 4;
    p.block(Look::plain, {s.x - 0.1f, 0.06f, s.z - 0.01f}, {0, y, 0}, tint(0xc8ccd0));
    for (const float z : {-1.0f, 1.0f})
      if (board < 4)
        goods(p, {-s.x / 2, y + 0.03f, z * s.z / 4}, s.x, (s.y - 0.08f) / 4 - 0.08f, s.z / 2 - 0.08f,
              board * 2 + (z > 0));
  }
}

// An open booth with a lit counter on all sides.
void stall(const Prop& p) {
  const glm::vec3 s = p.size;
  p.block(Look::plain, {s.x - 0.3f, s.y - 0.3f, s.z - 0.3f}, {0, (s.y - 0.3f) / 2, 0}, p.colour);
  p.block(Look::plain, {s.x, 0.95f, s.z}, {0, 0.475f, 0}, p.colour * glm::vec4(0.7f, 0.7f, 0.7f, 1), 0.03f);
  p.block(Look::metal, {s.x, 0.06f, s.z}, {0, 0.98f, 0}, tint(0xe4dccc));
  p.block(Look::plain, {s.x, 0.28f, s.z}, {0, s.y - 0.14f, 0}, tint(0xe8e0d0), 0.03f);
  for (int side = 0; side < 4; side++) {
    const glm::mat4 face = p.at * moved_to({0, 0, 0}, float(side) * 1.5707963f);
    const float deep = (side % 2 ? s.x : s.z) / 2, wide = side % 2 ? s.z : s.x;
    p.scene.add("Street", Look::rooms, picture({wide - 0.5f, 0.8f}, shop(KIOSK[side])),
                face * moved_to({0, 1.44f, deep - 0.14f}), true);
    for (int i = 0; i < 6; i++)  // a striped awning
      p.scene.add("Things", Look::plain,
                  coloured(box({wide / 6, 0.26f, 0.02f}), i % 2 ? p.colour : tint(0xf0e8d8)),
                  face * moved_to({(float(i) - 2.5f) * wide / 6, s.y - 0.14f, deep + 0.002f}));
  }
}

// What stands on the head of a flight of stairs, out of reach.
void add_roof_gear(const Prop& p, int number) {
  constexpr std::array DISH{glm::vec2(0, -0.02f),    glm::vec2(0.34f, 0.06f), glm::vec2(0.56f, 0.2f),
                            glm::vec2(0.54f, 0.21f), glm::vec2(0.32f, 0.09f), glm::vec2(0.03f, 0.02f),
                            glm::vec2(0.03f, 0.4f),  glm::vec2(0, 0.42f)};
  const float top = p.size.y;
  const auto pole = [&](float x, float high, float radius) {
    p.put(Look::plain, cylinder(radius, high, 5), {x, top, 0.5f}, thin(0x3a4048));
  };
  switch (number % 4) {
    case 0:  // an aerial, dark: beside a lantern it would shine like neon
      pole(-0.7f, 2.6f, 0.03f);
      for (int rod = 0; rod < 5; rod++)
        p.block(Look::metal, {0.03f, 0.03f, 1.1f - 0.14f * float(rod)},
                {-0.7f, top + 1.6f + 0.22f * float(rod), 0.5f}, thin(0x3a4048));
      break;
    case 1:  // a dish
      pole(0.6f, 0.7f, 0.04f);
      p.scene.add("Things", Look::plain, coloured(lathe(DISH, 16), tint(0xd8dce0)),
                  p.at * moved_to({0.6f, top + 0.7f, 0.5f}, 0.7f) *
                      glm::rotate(glm::mat4(1), 0.95f, glm::vec3(1, 0, 0)));
      break;
    case 2:  // pigeons live here
      p.block(Look::plain, {1.5f, 0.8f, 1.1f}, {0.3f, top + 0.5f, 0}, tint(0x6a5a3c));
      p.block(Look::plain, {1.7f, 0.08f, 1.3f}, {0.3f, top + 0.94f, 0}, tint(0x3a4c5a));
      for (const float x : {-0.1f, 0.3f, 0.7f})
        p.block(Look::plain, {0.2f, 0.24f, 1.12f}, {x, top + 0.55f, 0}, tint(0x14120f));
      break;
    default:  // a chimney with three pots
      p.block(Look::brick, {1.3f, 0.9f, 0.6f}, {0, top + 0.45f, -0.6f}, tint(0xa9785f));
      for (const float x : {-0.4f, 0.0f, 0.4f})
        p.put(Look::plain, cone(0.13f, 0.1f, 0.45f, 8), {x, top + 0.9f, -0.6f}, tint(0xa85a3c));
  }
}

void stair_house(const Prop& p) {
  constexpr std::uint32_t DOORS[] = {0x3c5a4b, 0x7a3a2c, 0x2f4f7a, 0x8a7a3c},
                          BRICKS[] = {0xa9785f, 0x8a8078, 0xb89078};
  const glm::vec3 s = p.size;
  const int number = place_number(p);
  p.block(Look::brick, {s.x - 0.1f, s.y - 0.16f, s.z - 0.1f}, {0, (s.y - 0.16f) / 2, 0},
          tint(BRICKS[number % 3]));
  p.block(Look::concrete, {s.x, 0.16f, s.z}, {0, s.y - 0.08f, 0}, tint(0x9aa0a8), 0.02f);
  p.block(Look::concrete, {s.x - 0.02f, 0.16f, s.z - 0.02f}, {0, 0.08f, 0}, tint(0x8b9097));
  for (const float z : {-1.0f, 1.0f}) {
    p.block(Look::metal, {1.0f, 1.95f, 0.05f}, {0, 1.06f, z * (s.z / 2 - 0.03f)}, tint(DOORS[number % 4]),
            0.01f);
    p.block(Look::metal, {0.05f, 0.14f, 0.04f}, {0.36f, 1.05f, z * (s.z / 2 - 0.01f)}, tint(0xb0b4b8));
    p.block(Look::warm, {0.34f, 0.1f, 0.08f}, {0, 2.13f, z * (s.z / 2 - 0.03f)}, glm::vec4(1));
    if (number % 2)
      p.scene.add("Things", Look::murals, decal({2.2f, 1.24f}, tag(number / 2 + int(z > 0))),
                  p.at * moved_to({z * (s.x / 2 - 0.035f), 1.25f, 0}, z * 1.5707963f), true);
  }
  add_roof_gear(p, number / 2);
}

}  // namespace zrv::assets
