// What is overhead in rooms, and the paint on their walls.
#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <string>

#include "assets/lib/noise.h"
#include "assets/street/lamps.h"
#include "assets/street/room.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;

struct Colours {
  std::uint32_t upper, lower, rail, overhead;
};

Colours colours_of(const Room& room) {
  constexpr Colours HOMES[] = {{0xc9a878, 0x7a4f3a, 0x4a3020, 0xb8ab98},
                               {0x93a98c, 0x4a6354, 0x30402f, 0xb4b0a0},
                               {0xc08f84, 0x6a3d48, 0x452530, 0xb8a8a0}},
                    BARS[] = {{0x94607a, 0x3c2438, 0xd8a850, 0x5c484e},
                              {0x7078a0, 0x2c2c48, 0xd8a850, 0x4e5068},
                              {0xb88a48, 0x4c3424, 0xd8a850, 0x5c5240},
                              {0x4f8a80, 0x203a3c, 0xd8a850, 0x405a58}},
                    SHOPS[] = {{0xd8ccb4, 0x3f7f7c, 0xd8c890, 0x8c8880},
                               {0xe0ccb0, 0xa85a44, 0xd8c890, 0x8c8880},
                               {0xd8ccb0, 0xb08440, 0xe8e0c8, 0x8c8880},
                               {0xd0c8c8, 0x6a4f86, 0xd8a850, 0x8c8880}};
  const auto pick = [&](std::span<const Colours> from) {
    return from[std::size_t(room.style) % from.size()];
  };
  switch (room.kind) {
    case Setting::Rooms::homes:
      return pick(HOMES);
    case Setting::Rooms::stores:
      return {0xb4aa94, 0x4f6a62, 0xd0a030, 0x8a8e92};
    case Setting::Rooms::bars:
      return pick(BARS);
    case Setting::Rooms::shops:
      return pick(SHOPS);
  }
  return {};
}

// Hangs from the ceiling between two places of the plan.
void beam(const Room& room, Look look, glm::vec2 from, glm::vec2 to, glm::vec2 size, std::uint32_t colour,
          float below = 0) {
  const float x = size.x / 2, length = glm::distance(from, to);
  const std::array outline{glm::vec2(-x, 0), glm::vec2(-x, -size.y), glm::vec2(x, -size.y), glm::vec2(x, 0)};
  const bool thin = size.y < 0.05f;  // nobody sees its sides
  room.paint(look, drawn_out(thin ? std::span(outline).subspan(1, 2) : std::span(outline), length, 2.6f),
             moved_to({from.x, room.ceiling - below, from.y}, std::atan2(to.x - from.x, to.y - from.y)),
             tint(colour));
}

// Equal parts of about `each` metres between the walls: the places between them.
std::vector<float> between(float low, float high, float each) {
  const int parts = std::max(1, int(std::lround((high - low) / each)));
  std::vector<float> places;
  for (int i = 1; i < parts; i++) places.push_back(glm::mix(low, high, float(i) / float(parts)));
  return places;
}

// Beams from wall to wall, the short way.
void add_beams(const Room& room, Look look, float apart, glm::vec2 size, std::uint32_t colour) {
  const glm::vec2 a = room.low, b = room.high;
  if (b.x - a.x > b.y - a.y)
    for (const float x : between(a.x, b.x, apart)) beam(room, look, {x, a.y}, {x, b.y}, size, colour);
  else
    for (const float z : between(a.y, b.y, apart)) beam(room, look, {a.x, z}, {b.x, z}, size, colour);
}

// Lattice girders, and between them the ribs that carry the roof.
void add_girders(const Room& room) {
  constexpr std::uint32_t STEEL = 0x5a6870;
  const float tall = room.ceiling > 5 ? 0.8f : 0.3f;
  const glm::vec2 a = room.low, b = room.high;
  for (const float z : between(a.y, b.y, 1.6f))
    beam(room, Look::plain, {a.x, z}, {b.x, z}, {0.08f, 0.12f}, STEEL);
  for (const float x : between(a.x, b.x, 4)) {
    beam(room, Look::plain, {x, a.y}, {x, b.y}, {0.16f, 0.1f}, STEEL, 0.12f);
    beam(room, Look::plain, {x, a.y}, {x, b.y}, {0.16f, 0.1f}, STEEL, tall);
    const int struts = 2 * int((b.y - a.y) / tall / 2);
    for (int i = 0; i < struts; i++) {
      const auto place = [&](int end) {
        return glm::vec3(x, room.ceiling - (end % 2 ? 0.18f : tall + 0.04f),
                         glm::mix(a.y, b.y, float(end) / float(struts)));
      };
      room.paint(Look::plain, pipe(std::array{place(i), place(i + 1)}, 0.03f, 3), glm::mat4(1), tint(STEEL));
    }
  }
}

// Sunk fields, and a tube of light around the room.
void add_coffers(const Room& room, std::uint32_t colour) {
  constexpr glm::vec2 SIZE{0.26f, 0.24f};
  const glm::vec2 a = room.low, b = room.high, middle = (a + b) / 2.0f;
  for (const float x : between(a.x, b.x, 2.4f)) beam(room, Look::plain, {x, a.y}, {x, b.y}, SIZE, colour);
  for (const float z : between(a.y, b.y, 2.4f))
    beam(room, Look::plain, {a.x, z}, {b.x, z}, SIZE - glm::vec2(0, 0.01f), colour);
  for (const float side : {-1.0f, 1.0f}) {
    const float y = room.ceiling - 0.3f, x = (b.x - a.x) / 2 - 0.06f, z = (b.y - a.y) / 2 - 0.06f;
    const Look tube = tube_light(room.style);
    room.scene.add("Street", tube, box({0.04f, 0.04f, 2 * z}), moved_to({middle.x + side * x, y, middle.y}));
    room.scene.add("Street", tube, box({2 * x, 0.04f, 0.04f}), moved_to({middle.x, y, middle.y + side * z}));
  }
}

// Tiles in thin rails; some of them shine.
void add_tiles(const Room& room) {
  const glm::vec2 a = room.low, b = room.high;
  const std::vector<float> columns = between(a.x, b.x, 1.25f), rows = between(a.y, b.y, 1.25f);
  for (const float x : columns) beam(room, Look::plain, {x, a.y}, {x, b.y}, {0.05f, 0.03f}, 0x6a6c70);
  for (const float z : rows) beam(room, Look::plain, {a.x, z}, {b.x, z}, {0.05f, 0.027f}, 0x6a6c70);
  for (std::size_t x = 1; x < columns.size(); x += 3)
    for (std::size_t z = 1; z < rows.size(); z += 3)
      room.scene.add(
          "Street", Look::milk, box({columns[x] - columns[x - 1] - 0.1f, 0.02f, 0.5f}),
          moved_to({(columns[x] + columns[x - 1]) / 2, room.ceiling - 0.025f, (rows[z] + rows[z - 1]) / 2}));
}

// A lamp of the kind that belongs there, on its cord.
void add_lamp(const Room& room, glm::vec2 at, int number) {
  const bool hall = room.ceiling > 5;
  const float cord = hall ? 1.5f : 0.42f;
  const glm::vec3 foot{at.x, room.ceiling - cord, at.y};
  const auto part = [&](Look look, Mesh mesh, glm::vec3 where, std::uint32_t colour) {
    room.scene.add("Things", look, coloured(std::move(mesh), tint(colour)), moved_to(foot + where));
  };
  part(Look::plain, box({0.02f, cord, 0.02f}), {0, cord / 2, 0}, 0x0c0d10);
  const float wide = hall ? 0.5f : room.kind == Setting::Rooms::shops ? 0.24f : 0.34f;
  part(Look::metal, cone(wide, wide * 0.3f, wide * 0.75f, 14), {0, 0, 0},
       room.kind == Setting::Rooms::homes  ? 0xb8542c
       : room.kind == Setting::Rooms::bars ? 0xb08a3c
                                           : 0x2c3a40);
  room.scene.add("Street", Look::warm, ball({wide * 0.5f, wide * 0.2f, wide * 0.5f}, 12, 5), moved_to(foot));
  room.scene.lamp("Room" + std::to_string(number),
                  room.kind == Setting::Rooms::shops
                      ? glow(0xffe8c8, 4.6f, 5.8f)
                      : glow(0xffdcb4, hall ? 5.0f : 4.5f, hall ? 12.0f : 8.0f),
                  foot - glm::vec3(0, 0.25f, 0));
}

}  // namespace

float Room::light(glm::vec3 place) const {
  constexpr float WIDE = 3.4f, DARKEST = 0.42f, CORNER = 0.4f;
  const glm::vec2 on_plan{place.x, place.z};
  float pool = 0;
  for (const glm::vec2 lamp : lamps) {
    const float away = glm::distance(lamp, on_plan) / WIDE;
    pool += std::exp(-away * away);
  }
  // One of the three is the side itself; the next one tells how near its edge is.
  const glm::vec2 walls = glm::max(glm::min(on_plan - low, high - on_plan), 0.0f);
  std::array near{walls.x, walls.y, std::max(ceiling - place.y, 0.0f)};
  std::ranges::sort(near);
  return glm::mix(DARKEST, 1.0f, std::min(pool, 1.0f)) * (1 - CORNER * std::exp(-near[1] / 0.6f));
}

void Room::paint(Look look, Mesh mesh, const glm::mat4& at, glm::vec4 colour, bool own_uv) const {
  for (Vertex& v : mesh.vertices) v.colour = colour * glm::vec4(glm::vec3(light(at * glm::vec4(v.at, 1))), 1);
  scene.add("Things", look, std::move(mesh), at, own_uv);
}

Mesh drawn_out(std::span<const glm::vec2> outline, float length, float each) {
  const int steps = std::max(1, int(std::lround(length / each)));
  const auto count = std::uint32_t(outline.size());
  Mesh mesh;
  for (int step = 0; step <= steps; step++)
    for (const glm::vec2 point : outline)
      mesh.vertices.push_back({.at = {point, length * float(step) / float(steps)}});
  for (std::uint32_t step = 0; step < std::uint32_t(steps); step++)
    for (std::uint32_t i = 0; i + 1 < count; i++) {
      const std::uint32_t a = step * count + i, b = a + 1, c = b + count, d = a + count;
      mesh.triangles.insert(mesh.triangles.end(), {a, b, c, a, c, d});
    }
  return mesh;
}

void add_wall_paint(const Room& room, const glm::mat4& wall, float length, float low, float high) {
  constexpr float RAIL = 1.05f;
  const Colours colours = colours_of(room);
  const glm::mat4 along = wall * moved_to({length / 2, 0, 0}, -PI / 2);
  const auto cover = [&](float from, float to, std::uint32_t colour) {
    if (to - from < 0.02f) return;
    std::vector<glm::vec2> outline;
    if (low > 0.1f) outline.emplace_back(-0.03f, from);  // seen from the doorway below
    const int steps = std::max(1, int(std::lround((to - from) / 1.2f)));
    for (int i = 0; i <= steps; i++) outline.emplace_back(0, glm::mix(from, to, float(i) / float(steps)));
    Mesh paint = drawn_out(outline, length, 1.3f);
    // Shops are painted anew each year; other walls show what has run down them.
    room.paint(Look::plain, with_uv(std::move(paint), glm::vec2(0.5f)), along, tint(colour),
               room.kind == Setting::Rooms::shops);
  };
  cover(low, std::min(high, RAIL), colours.lower);
  cover(std::max(low, RAIL), high, colours.upper);
  if (low > 0.1f) return;
  for (const float y : {0.05f, RAIL})
    room.paint(Look::plain, box({length, 0.08f, 0.04f}), wall * moved_to({0, y, 0.01f}), tint(colours.rail));
}

void add_ceiling(const Room& room) {
  const Colours colours = colours_of(room);
  const glm::vec2 size = room.high - room.low;
  std::vector<glm::vec2> across{{0, 0}};
  for (const float x : between(0, size.x, 1.5f)) across.emplace_back(x, 0);
  across.emplace_back(size.x, 0);
  const bool raw = room.kind == Setting::Rooms::homes || room.kind == Setting::Rooms::stores;
  room.paint(raw ? Look::concrete : Look::plain, drawn_out(across, size.y, 1.5f),
             moved_to({room.low.x, room.ceiling - 0.01f, room.low.y}), tint(colours.overhead));
  switch (room.kind) {
    case Setting::Rooms::homes:
      add_beams(room, Look::plain, 1.2f, {0.13f, 0.18f}, 0x7a5236);
      break;
    case Setting::Rooms::stores:
      add_girders(room);
      break;
    case Setting::Rooms::bars:
      add_coffers(room, colours.upper);
      break;
    case Setting::Rooms::shops:
      add_tiles(room);
      break;
  }
  int number = 0;
  for (const glm::vec2 lamp : room.lamps) add_lamp(room, lamp, number++);
}

}  // namespace zrv::assets
