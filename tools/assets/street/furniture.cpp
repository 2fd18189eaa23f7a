// What stands along the walls of rooms. It reaches no further into a room than people come near its walls:
// a forearm at the height of the eye, a foot below.
#include <array>
#include <cmath>

#include "assets/lib/noise.h"
#include "assets/street/murals.h"
#include "assets/street/plants.h"
#include "assets/street/prop.h"
#include "assets/street/room.h"
#include "assets/street/setting.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;
constexpr float LOW = 0.28f, HIGH = 0.2f;  // how deep

// Seen from the front only.
void lit(const Prop& p, glm::vec2 size, glm::vec3 where, glm::vec4 part) {
  p.scene.add("Street", Look::rooms, picture(size, part), p.at * moved_to(where), true);
}

void shine(const Prop& p, Look look, glm::vec2 size, glm::vec3 where) {
  p.scene.add("Street", look, decal(size, {}), p.at * moved_to(where));
}

// Cloth in folds from a rail down.
void cloth(const Prop& p, float from, float to, glm::vec2 heights, std::uint32_t colour) {
  const int folds = std::max(4, int((to - from) / 0.09f));
  Mesh mesh;
  for (int i = 0; i <= folds; i++)
    for (const float y : {heights.x, heights.y})
      mesh.vertices.push_back(
          {.at = {glm::mix(from, to, float(i) / float(folds)), y, i % 2 ? 0.12f : 0.06f}});
  for (std::uint32_t i = 0; i < std::uint32_t(folds); i++)
    for (const std::uint32_t corner : {0u, 2u, 3u, 0u, 3u, 1u}) mesh.triangles.push_back(2 * i + corner);
  p.put(Look::plain, std::move(mesh), {0, 0, 0}, tint(colour));
}

}  // namespace

glm::vec4 game_screen(int which) {
  const glm::vec4 part = shop(6);  // a part of one screen each
  const float left = glm::mix(part.x, part.z, 0.03f + 0.196f * float(which % 5)),
              top = glm::mix(part.y, part.w, 0.13f);
  return {left, top, left + (part.z - part.x) * 0.16f, top + (part.w - part.y) * 0.36f};
}

// A row of one-armed bandits.
void slot_machines(const Prop& p, int number) {
  constexpr float EACH = 0.78f;
  constexpr std::uint32_t COLOURS[] = {0x8a1f4a, 0x24408a, 0xa06a1a, 0x1f6a5a};
  constexpr std::array FRONT{
      glm::vec2(LOW, 0),      glm::vec2(LOW, 0.8f),   glm::vec2(HIGH, 0.94f), glm::vec2(HIGH - 0.05f, 1.48f),
      glm::vec2(HIGH, 1.54f), glm::vec2(HIGH, 1.86f), glm::vec2(0, 1.86f),    glm::vec2(0, 0)};
  for (const float side : {-1.0f, 1.0f}) {  // the ends of the row
    Mesh end;
    for (const glm::vec2 at : FRONT) end.vertices.push_back({.at = {side * 1.5f * EACH, at.y, at.x}});
    end.triangles = triangulated(FRONT);
    p.put(Look::plain, side < 0 ? end : flipped(end), {0, 0, 0},
          tint(COLOURS[std::size_t(number + 1 + int(side)) % 4], 0.8f));
  }
  const Mesh front = drawn_out(std::span(FRONT).first(7), EACH, EACH);
  for (int i = 0; i < 3; i++) {
    const Prop one{p.scene, p.at * moved_to({EACH * float(i - 1), 0, 0}), p.size, p.colour};
    const int kind = number + i;
    one.put(Look::plain, front, {EACH / 2, 0, 0}, tint(COLOURS[kind % 4]), -PI / 2);
    lit(one, {0.56f, 0.42f}, {0, 1.22f, HIGH}, game_screen(kind));
    shine(one, tube_light(kind), {0.6f, 0.05f}, {0, 1.82f, HIGH + 0.005f});
    shine(one, Look::violet, {0.52f, 0.4f}, {0, 0.42f, LOW + 0.005f});
    shine(one, Look::amber, {0.4f, 0.03f}, {0, 0.72f, LOW + 0.005f});
    one.scene.add("Things", Look::murals, decal({0.56f, 0.07f * 3}, label(Label::jackpot)),
                  one.at * moved_to({0, 1.67f, HIGH + 0.006f}), true);
  }
}

// Heavy curtains beside a lamp.
void drapes(const Prop& p, std::uint32_t colour) {
  p.block(Look::metal, {2.3f, 0.04f, 0.04f}, {0, 2.46f, 0.09f}, tint(0xc09a4a));
  cloth(p, -1.1f, -0.45f, {0.05f, 2.45f}, colour);
  cloth(p, 0.45f, 1.1f, {0.05f, 2.45f}, colour);
  p.block(Look::metal, {0.12f, 0.3f, 0.06f}, {0, 1.75f, 0.03f}, tint(0xc09a4a));
  p.scene.add("Street", Look::warm, ball({0.11f, 0.15f, 0.08f}, 8, 5), p.at * moved_to({0, 1.98f, 0.09f}));
}

// The night outside, curtains, and a radiator below the sill.
void night_window(const Prop& p, std::uint32_t curtain) {
  p.block(Look::plain, {1.34f, 1.34f, 0.05f}, {0, 1.72f, 0.02f}, tint(0xd8d0bc));
  p.block(Look::metal, {1.18f, 1.18f, 0.02f}, {0, 1.72f, 0.04f}, tint(0x1c2c4c));
  p.block(Look::plain, {0.05f, 1.2f, 0.03f}, {0, 1.72f, 0.05f}, tint(0xd8d0bc));
  p.block(Look::plain, {1.5f, 0.05f, HIGH}, {0, 1.04f, HIGH / 2}, tint(0xd8d0bc));
  cloth(p, -1.0f, -0.52f, {0.85f, 2.45f}, curtain);
  cloth(p, 0.52f, 1.0f, {0.85f, 2.45f}, curtain);
  for (int rib = 0; rib < 9; rib++)
    p.put(Look::plain, before_wall(box({0.1f, 0.6f, 0.1f})), {0.13f * float(rib - 4), 0.5f, 0.1f},
          tint(0xcac6ba));
  p.block(Look::plain, {1.2f, 0.05f, 0.06f}, {0, 0.76f, 0.1f}, tint(0xb8b4a8));
}

void kitchen(const Prop& p, int number) {
  constexpr std::uint32_t DOORS[] = {0xd8c8a0, 0x6f8f86, 0xb86a4a};
  const glm::vec4 door = tint(DOORS[number % 3]);
  p.block(Look::plain, {2.3f, 0.86f, LOW - 0.03f}, {0, 0.43f, LOW / 2}, door * 0.6f);
  for (int i = 0; i < 4; i++) {
    const float x = 0.57f * (float(i) - 1.5f);
    p.put(Look::plain, before_wall(box({0.53f, 0.66f, 0.02f})), {x, 0.44f, LOW - 0.01f}, door);
    p.put(Look::metal, before_wall(box({0.2f, 0.02f, 0.02f})), {x, 0.7f, LOW}, tint(0xc0c4c8));
  }
  p.block(Look::plain, {2.36f, 0.05f, LOW}, {0, 0.89f, LOW / 2}, tint(0x4a3a30));
  p.block(Look::plain, {2.3f, 0.5f, 0.02f}, {0, 1.18f, 0.01f}, tint(0xe0e4dc));
  p.block(Look::metal, {0.56f, 0.02f, LOW - 0.06f}, {-0.57f, 0.92f, LOW / 2}, tint(0x14161a));
  p.block(Look::metal, {0.5f, 0.02f, LOW - 0.08f}, {0.57f, 0.92f, LOW / 2}, tint(0xb8bec4));
  p.put(Look::metal, cylinder(0.085f, 0.15f, 9), {-0.66f, 0.93f, 0.14f}, tint(0xb03a2a));
  p.put(Look::metal, cylinder(0.015f, 0.26f, 5), {0.57f, 0.93f, 0.06f}, tint(0xd0d4d8));
  p.block(Look::plain, {2.3f, 0.04f, HIGH}, {0, 1.62f, HIGH / 2}, door * 0.8f);
  goods(p, {-1.1f, 1.64f, HIGH / 2}, 2.2f, 0.3f, HIGH - 0.05f, number);
  p.block(Look::plain, {1.14f, 0.44f, HIGH}, {0.57f, 2.18f, HIGH / 2}, door);
  shine(p, Look::warm, {1.0f, 0.025f}, {-0.5f, 1.585f, HIGH + 0.005f});
}

void television(const Prop& p, int number) {
  p.block(Look::plain, {1.9f, 0.42f, LOW}, {0, 0.27f, LOW / 2}, tint(0x5a3a28));
  for (const float x : {-0.48f, 0.48f})
    p.put(Look::plain, before_wall(box({0.88f, 0.32f, 0.02f})), {x, 0.27f, LOW}, tint(0x8a5f40));
  p.block(Look::plain, {1.3f, 0.78f, 0.06f}, {0, 1.2f, 0.05f}, tint(0x101216));
  lit(p, {1.2f, 0.68f}, {0, 1.2f, 0.085f}, game_screen(number));
  p.put(Look::plain, cone(0.07f, 0.1f, 0.2f, 8), {0.78f, 0.48f, 0.14f}, tint(0x3a7a8a));
  p.put(Look::plain, ball({0.14f, 0.2f, 0.12f}, 7, 5), {0.78f, 0.84f, 0.15f}, tint(0x3f7a3a));
  p.block(Look::plain, {0.3f, 0.12f, 0.2f}, {-0.7f, 0.54f, 0.14f}, tint(0x22262c));
}

void wardrobe(const Prop& p, int number) {
  const glm::vec4 wood = tint(number % 2 ? 0x8a5a38 : 0x6f8f86);
  p.block(Look::plain, {1.7f, 2.1f, HIGH}, {0, 1.05f, HIGH / 2}, wood * 0.7f);
  for (int i = 0; i < 3; i++) {
    const float x = 0.56f * float(i - 1);
    p.put(i == 1 ? Look::metal : Look::plain, before_wall(box({0.52f, 1.86f, 0.02f})), {x, 1.08f, HIGH},
          i == 1 ? tint(0x9ab0bc) : wood);
    p.block(Look::metal, {0.02f, 0.16f, 0.03f}, {x + 0.2f, 1.05f, HIGH + 0.01f}, tint(0xc0a060));
  }
  for (int i = 0; i < 3; i++)  // suitcases that nobody has unpacked
    p.block(Look::plain, {0.62f - 0.1f * float(i), 0.16f, HIGH - 0.02f},
            {0.16f - 0.09f * float(i % 2), 2.19f + 0.165f * float(i), HIGH / 2},
            tint(i % 2 ? 0x3a5a7a : 0x7a3a2c), 0.02f);
}

void lockers(const Prop& p, int number) {
  constexpr std::uint32_t COLOURS[] = {0x3f7a74, 0x8a9098, 0x3a5a86};
  const glm::vec4 paint = tint(COLOURS[number % 3]);
  p.block(Look::plain, {2.3f, 1.95f, HIGH}, {0, 1.0f, HIGH / 2}, paint * 0.55f);
  for (int i = 0; i < 5; i++) {
    const float x = 0.455f * float(i - 2);
    p.put(Look::plain, before_wall(box({0.42f, 1.82f, 0.02f})), {x, 1.0f, HIGH}, paint);
    for (const float y : {1.68f, 1.74f, 1.8f})
      p.put(Look::plain, before_wall(box({0.24f, 0.02f, 0.01f})), {x, y, HIGH + 0.012f}, tint(0x14181c));
    p.put(Look::metal, before_wall(box({0.03f, 0.12f, 0.03f})), {x + 0.15f, 1.05f, HIGH + 0.02f},
          tint(0xc8ccd0));
  }
}

// Boxes, drums and sacks, as high as somebody with a fork-lift gets.
void rack(const Prop& p, int number) {
  constexpr std::uint32_t LOAD[] = {0xb08a58, 0xa07a4c, 0x2f6a9a, 0xc8b890, 0xb04a2c, 0x3f7a50};
  constexpr float BOARD = 1.05f, WIDE = 2.24f;
  const int boards = p.size.y > 5 ? 4 : 2;
  const float top = 0.1f + BOARD * float(boards);
  for (const float x : {-1.0f, 1.0f})
    p.block(Look::plain, {0.09f, top + 0.3f, LOW}, {x * WIDE / 2, top / 2 + 0.15f, LOW / 2}, tint(0x2f5a9a));
  for (int board = 0; board < boards; board++) {
    const float y = 0.1f + BOARD * float(board);
    p.block(Look::plain, {WIDE - 0.09f, 0.11f, LOW}, {0, y, LOW / 2}, tint(0xd8702a));
    for (int i = 0; i < 4; i++) {
      const float own = hash01(i + number * 4, board, 451), tall = 0.4f + 0.42f * own;
      const std::uint32_t colour = LOAD[std::size_t(hash01(i + number * 4, board, 452) * 5.99f)];
      const glm::vec3 foot{0.57f * (float(i) - 1.5f), y + 0.055f, LOW / 2 - 0.01f};
      if (own > 0.85f) continue;
      if (own > 0.62f)
        p.put(Look::plain, cylinder(0.25f * 0.5f + 0.01f, 0.8f, 10), foot, tint(colour));
      else
        ware(p, Look::plain, {0.53f, tall, LOW - 0.04f}, foot, tint(colour));
      if (own < 0.4f)  // tape
        p.put(Look::plain, before_wall(box({0.07f, tall, 0.01f})),
              foot + glm::vec3(0, tall / 2, LOW / 2 - 0.015f), tint(0xd8c8a0));
    }
  }
}

void tool_wall(const Prop& p) {
  p.block(Look::plain, {2.1f, 1.0f, 0.03f}, {0, 1.65f, 0.015f}, tint(0xc8a060));
  for (int i = 0; i < 9; i++) {  // each on its hook
    const float x = 0.22f * float(i - 4), tall = 0.3f + 0.4f * hash01(i, 7, 453);
    p.put(Look::metal, before_wall(box({0.035f, tall, 0.02f})), {x, 2.0f - tall / 2, 0.045f},
          tint(i % 3 ? 0x9aa0a8 : 0xb8402c));
    p.put(Look::metal, before_wall(box({i % 2 ? 0.15f : 0.08f, 0.07f, 0.03f})), {x, 2.0f, 0.05f},
          tint(0x5a6068));
  }
  p.block(Look::plain, {2.3f, 0.08f, LOW}, {0, 0.92f, LOW / 2}, tint(0x9a7040));
  for (const float x : {-1.05f, 1.05f})
    p.block(Look::plain, {0.1f, 0.88f, LOW - 0.04f}, {x, 0.44f, LOW / 2}, tint(0x6a4c30));
  p.block(Look::plain, {1.0f, 0.6f, LOW - 0.05f}, {0.45f, 0.55f, LOW / 2}, tint(0xb0342a));
  for (const float y : {0.4f, 0.56f, 0.72f})
    p.put(Look::metal, before_wall(box({0.9f, 0.02f, 0.02f})), {0.45f, y, LOW - 0.02f}, tint(0xd0d4d8));
  p.block(Look::metal, {0.16f, 0.2f, 0.16f}, {-0.7f, 1.05f, 0.16f}, tint(0x3a5a7a));
}

// Shirts and coats on a rail, two pairs of shoes below.
void clothes_rail(const Prop& p, int number) {
  constexpr std::uint32_t CLOTH[] = {0xc8402c, 0x2f5f9f, 0xe0b040, 0x3a3a44, 0xe8e0d0, 0x3f8a6a, 0x8a4a8a};
  p.block(Look::metal, {2.2f, 0.03f, 0.03f}, {0, 1.9f, 0.12f}, tint(0xd0d4d8));
  for (const float x : {-1.05f, 1.05f})
    p.block(Look::metal, {0.03f, 1.9f, 0.03f}, {x, 0.95f, 0.12f}, tint(0xd0d4d8));
  const auto long_as = [&](int i) {
    return i < 0 || i > 14 ? 0 : 0.75f + 0.35f * hash01(i / 3, number, 455);
  };
  for (int i = 0; i < 15; i++)
    ware(p, Look::plain, {0.135f, long_as(i), HIGH}, {0.135f * float(i - 7), 1.86f - long_as(i), HIGH / 2},
         tint(CLOTH[std::size_t(hash01(i / 3, number, 456) * 6.99f)], i % 2 ? 0.8f : 1.0f),
         {long_as(i - 1), long_as(i + 1)});
  p.block(Look::plain, {2.2f, 0.3f, LOW}, {0, 0.15f, LOW / 2}, tint(0xe0d8c8));
  goods(p, {-1.1f, 0.3f, LOW / 2}, 2.2f, 0.16f, LOW - 0.06f, number + 3);
}

// What one gets here, in lights.
void menu_board(const Prop& p, int number) {
  p.block(Look::plain, {2.2f, 1.1f, 0.06f}, {0, 1.75f, 0.03f}, tint(0x16181c));
  lit(p, {2.08f, 0.82f}, {0, 1.66f, 0.065f}, shop(SOLD[number % 8]));
  p.scene.add("Things", Look::murals, decal({1.2f, 0.15f}, label(one_of(Label::shop, number))),
              p.at * moved_to({0, 2.19f, 0.066f}), true);
  p.block(Look::plain, {2.2f, 0.914f, LOW}, {0, 0.457f, LOW / 2}, p.colour);
  p.block(Look::plain, {2.3f, 0.05f, LOW}, {0, 0.94f, LOW / 2}, tint(0xd8d4cc));
}

namespace {

void standard_lamp(const Prop& p) {
  p.put(Look::metal, cylinder(0.11f, 0.03f, 10), {0, 0, 0}, tint(0x3a3028));
  p.put(Look::metal, cylinder(0.014f, 1.5f, 5), {0, 0, 0}, tint(0xb08a48));
  p.scene.add("Street", Look::milk, cone(0.16f, 0.1f, 0.24f, 12), p.at * moved_to({0, 1.45f, 0}));
}

void potted_plant(const Prop& p) {
  p.put(Look::plain, cone(0.1f, 0.14f, 0.34f, 9), {0, 0, 0}, tint(0xa86a40));
  p.scene.add_shaded("Things", Look::murals, shrub(1.2f), p.at * moved_to({0, 0.3f, 0}), true);
}

// Water comes down here, and gas stands beside it.
void pipes(const Prop& p) {
  p.put(Look::plain, cylinder(0.05f, p.size.y, 7), {-0.06f, 0, -0.06f}, tint(0xb0342a));
  p.put(Look::metal, cylinder(0.03f, p.size.y, 6), {0.08f, 0, -0.08f}, tint(0x9aa0a8));
  p.put(Look::plain, cylinder(0.1f, 1.15f, 10), {0.06f, 0, 0.08f}, tint(0x2f6a9a));
  p.put(Look::plain, cone(0.1f, 0.03f, 0.12f, 10), {0.06f, 1.15f, 0.08f}, tint(0xd8d4cc));
}

}  // namespace

void add_corners(const Room& room) {
  constexpr float ASIDE = 0.16f;
  const glm::vec2 low = room.low + ASIDE, high = room.high - ASIDE;
  int number = room.style;
  for (const glm::vec2 at : {low, glm::vec2(high.x, low.y), high, glm::vec2(low.x, high.y)}) {
    const glm::vec2 in = glm::sign(room.low + room.high - 2.0f * at);
    const Prop p{room.scene,
                 moved_to({at.x, 0, at.y}, std::atan2(in.x, in.y) - PI / 4),
                 {0, room.ceiling, 0},
                 glm::vec4(1)};
    if (room.kind == Setting::Rooms::stores)
      pipes(p);
    else if (room.kind == Setting::Rooms::homes && number++ % 2 == 0)
      standard_lamp(p);
    else
      potted_plant(p);
  }
}

}  // namespace zrv::assets
