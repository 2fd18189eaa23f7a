// What the places of a map are named after, for players who are told to go there. It hangs over their heads,
// lies flat or stands against a wall, so it needs no solid of its own.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "assets/street/lamps.h"
#include "assets/street/murals.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;

// The frame stands on the ground in the middle of the place.
struct Spot {
  Scene& scene;
  const ZrvMapData& map;
  glm::mat4 at;

  void put(Look look, Mesh mesh, glm::vec3 where, std::uint32_t colour, float yaw = 0) const {
    scene.add("Skyline", look, coloured(std::move(mesh), tint(colour)), at * moved_to(where, yaw));
  }
  void block(Look look, glm::vec3 size, glm::vec3 where, std::uint32_t colour) const {
    put(look, box(size), where, colour);
  }
};

// Water on its way from place to place, seen from all sides: two ribbons that cross in the middle.
Mesh jet(glm::vec3 from, glm::vec3 to, float high, float wide) {
  constexpr int STEPS = 9;
  const glm::vec3 run = to - from, aside = glm::normalize(glm::cross(run, glm::vec3(0, 1, 0)));
  Mesh water;
  for (int ribbon = 0; ribbon < 2; ribbon++)
    for (int i = 0; i <= STEPS; i++) {
      const float t = float(i) / STEPS;
      const glm::vec3 at = from + run * t + glm::vec3(0, 4 * high * t * (1 - t), 0);
      const glm::vec3 across =
          ribbon ? glm::normalize(glm::cross(aside, run + glm::vec3(0, 4 * high * (1 - 2 * t), 0))) : aside;
      for (const float side : {-1.0f, 1.0f}) {
        Vertex v{.at = at + across * side * wide * (0.35f + t)};
        v.uv = {side * 0.5f + 0.5f, -t * high};
        water.vertices.push_back(v);
      }
      const auto last = std::uint32_t(water.vertices.size());
      if (i > 0)
        for (const std::uint32_t back : {4u, 3u, 1u, 4u, 1u, 2u}) water.triangles.push_back(last - back);
    }
  return water;
}

// Its jets rise from the paving: one runs, and drives, right through them.
void fountain(const Spot& s) {
  constexpr float BASIN = 2.7f;
  constexpr int JETS = 12;
  constexpr std::uint32_t RINGS[] = {0x8a9498, 0x1c4a5e, 0x2f7088, 0x1c4a5e, 0x3a86a0, 0x1c4a5e};
  for (int ring = 0; ring < int(std::size(RINGS)); ring++)  // ripples run outwards
    s.scene.add("Markings", Look::plain,
                coloured(cylinder(BASIN - 0.44f * float(ring) + (ring ? 0.16f : 0.0f),
                                  0.014f + 0.003f * float(ring), 36),
                         tint(RINGS[ring])),
                s.at);
  const auto rise = [&](glm::vec3 from, glm::vec3 to, float high, float wide) {
    s.scene.add("Street", Look::spray, jet(from, to, high, wide), s.at, true);
  };
  const auto out = [](float turn, float far) { return far * glm::vec3(std::sin(turn), 0, std::cos(turn)); };
  for (int i = 0; i < JETS; i++) {
    const float turn = 2 * PI * float(i) / JETS;
    rise(out(turn, 2.2f), out(turn + 0.5f, 0.6f), 1.5f, 0.09f);
    s.scene.add("Street", Look::cyan, cylinder(0.07f, 0.03f, 6), s.at * moved_to(out(turn, 2.25f)));
  }
  for (int i = 0; i < 6; i++) {  // the middle one falls back on all sides
    const float turn = PI * float(i) / 3;
    rise(out(turn, 0.14f), out(turn + 0.7f, 0.55f), 2.7f, 0.14f);
  }
  // Rings in the paving lead the eye there.
  for (const auto& [radius, colour] : {std::pair(3.3f, 0xa88c5cu), {4.1f, 0x2a4a5cu}, {5.0f, 0xa88c5cu}}) {
    const std::array profile{glm::vec2(radius + 0.22f, 0.007f), glm::vec2(radius, 0.007f)};
    s.scene.add("Markings", Look::plain, coloured(lathe(profile, 48), tint(colour)), s.at);
  }
  s.scene.lamp("Fountain", glow(0x7ad8ff, 3.0f, 7), s.at * glm::vec4(0, 0.9f, 0, 1));
}

// Spans the whole map from behind its walls, a container over the middle.
void gantry_crane(const Spot& s) {
  constexpr float HIGH = 13;
  constexpr std::uint32_t RED = 0xd8502a;
  const float reach = float(s.map.half.y) + 4;
  for (const float x : {-2.2f, 2.2f}) {
    s.block(Look::plain, {0.7f, 1.3f, 2 * reach}, {x, HIGH, 0}, RED);
    for (const float end : {-1.0f, 1.0f}) {  // on both sides of the street that leaves below it
      s.block(Look::plain, {1, HIGH, 1}, {x * 3.4f, HIGH / 2, end * (reach - 1)}, RED);
      s.block(Look::plain, {6.4f, 0.9f, 0.9f}, {x * 2.2f, HIGH - 0.2f, end * (reach - 1)}, RED);
    }
    for (const float z : {-1.0f, 1.0f})
      s.block(Look::metal, {0.05f, 3.6f, 0.05f}, {x * 0.9f, HIGH - 2.2f, z * 0.9f}, 0x14161a);
  }
  for (float z = -reach; z <= reach; z += 6)
    s.block(Look::plain, {4.4f, 0.4f, 0.4f}, {0, HIGH + 0.3f, z}, 0xa83c20);
  s.block(Look::plain, {5.2f, 1.1f, 3}, {0, HIGH + 1.1f, 0}, 0xe0b030);
  s.block(Look::plain, {6, 2.5f, 2.4f}, {0, HIGH - 5.2f, 0}, 0x2a5a8a);
  for (int rib = 0; rib < 12; rib++)
    for (const float z : {-1.0f, 1.0f})
      s.block(Look::plain, {0.2f, 2.3f, 0.06f}, {0.48f * (float(rib) - 5.5f), HIGH - 5.2f, z * 1.22f},
              0x3a78b0);
  for (const float z : {-1.0f, 1.0f})
    s.scene.add("Skyline", Look::murals, decal({4, 0.5f}, label(one_of(Label::company, 23))),
                s.at * moved_to({0, HIGH - 5, z * 1.26f}, z > 0 ? 0 : PI), true);
  for (const float z : {-1.0f, 1.0f})
    s.scene.add("Skyline", Look::red, ball({0.3f, 0.3f, 0.3f}, 6, 4),
                s.at * moved_to({0, HIGH + 2, z * (reach - 1)}));
}

// A cabin on two stilts, which stand on the barriers in the middle of the road.
void signal_box(const Spot& s) {
  constexpr float FLOOR = 5.2f, TALL = 2.5f, WIDE = 3.4f, LONG = 7.2f;
  for (const float z : {-1.0f, 1.0f}) {
    s.block(Look::metal, {0.3f, FLOOR - 1, 0.3f}, {0, 1 + (FLOOR - 1) / 2, z * 3}, 0x5a6068);
    s.block(Look::metal, {WIDE, 0.2f, 0.3f}, {0, FLOOR - 0.3f, z * 3}, 0x5a6068);
  }
  s.block(Look::plain, {WIDE + 0.7f, 0.2f, LONG + 0.7f}, {0, FLOOR - 0.1f, 0}, 0x6a5442);
  s.block(Look::plain, {WIDE, TALL, LONG}, {0, FLOOR + TALL / 2, 0}, 0x8a3a2c);
  s.block(Look::plain, {WIDE + 0.8f, 0.25f, LONG + 0.8f}, {0, FLOOR + TALL + 0.1f, 0}, 0x3a4450);
  s.block(Look::plain, {WIDE - 0.8f, 0.35f, LONG - 1}, {0, FLOOR + TALL + 0.35f, 0}, 0x2c343e);
  const auto window = [&](glm::vec3 where, float wide, float yaw, int number) {
    const glm::mat4 at = s.at * moved_to(where, yaw);
    s.scene.add("Skyline", Look::plain, coloured(box({wide + 0.14f, 1.24f, 0.06f}), tint(0xe8e0d0)), at);
    s.scene.add("Street", Look::rooms, picture({wide, 1.1f}, room(number)), at * moved_to({0, 0, 0.04f}),
                true);
  };
  for (const float side : {-1.0f, 1.0f}) {
    for (int i = 0; i < 4; i++)
      window({side * (WIDE / 2 + 0.02f), FLOOR + 1.45f, 1.7f * (float(i) - 1.5f)}, 1.4f, side * PI / 2,
             i == 1 ? 3 : 6);
    window({0, FLOOR + 1.45f, side * (LONG / 2 + 0.02f)}, 2.6f, side > 0 ? 0 : PI, 0);
    // Two lights for each way.
    s.block(Look::plain, {0.5f, 1.3f, 0.3f}, {1.3f, FLOOR - 1.0f, side * (LONG / 2 + 0.1f)}, 0x14161a);
    for (const bool red : {true, false})
      s.scene.add("Street", red == (side > 0) ? Look::red : Look::green, ball({0.16f, 0.16f, 0.06f}, 8, 4),
                  s.at * moved_to({1.3f, FLOOR - (red ? 0.7f : 1.3f), side * (LONG / 2 + 0.26f)}));
  }
  s.scene.lamp("Under", glow(0xffc890, 4, 9), s.at * glm::vec4(0, FLOOR - 0.6f, 0, 1));
}

// Two wheels, a frame and a bar to steer by, along x.
void bicycle(const Spot& s, glm::vec3 foot, float yaw, std::uint32_t colour) {
  constexpr float R = 0.33f, APART = 1.02f;
  const glm::mat4 at = s.at * moved_to(foot, yaw);
  const auto tube = [&](std::vector<glm::vec3> path, float radius, std::uint32_t paint) {
    s.scene.add("Things", Look::metal, coloured(pipe(path, radius, 4), tint(paint)), at);
  };
  for (const float x : {-APART / 2, APART / 2}) {
    std::vector<glm::vec3> wheel;
    for (int i = 0; i <= 12; i++)
      wheel.emplace_back(x + R * std::sin(2 * PI * float(i) / 12), R + R * std::cos(2 * PI * float(i) / 12),
                         0);
    tube(wheel, 0.022f, 0x1a1a1c);
    for (int spoke = 0; spoke < 3; spoke++) {
      const glm::vec3 out =
          R * glm::vec3(std::sin(PI * float(spoke) / 3), std::cos(PI * float(spoke) / 3), 0);
      tube({glm::vec3(x, R, 0) - out, glm::vec3(x, R, 0) + out}, 0.005f, 0xb0b4b8);
    }
  }
  const glm::vec3 rear{-APART / 2, R, 0}, crank{-0.06f, R - 0.04f, 0}, seat{-0.2f, 0.82f, 0},
      head{0.36f, 0.84f, 0}, front{APART / 2, R, 0};
  tube({seat, rear, crank, seat, head, crank}, 0.02f, colour);
  tube({front, head, head + glm::vec3(-0.03f, 0.14f, 0), head + glm::vec3(0.1f, 0.16f, 0)}, 0.018f, colour);
  s.scene.add("Things", Look::plain, coloured(box({0.24f, 0.05f, 0.12f}), tint(0x1a1a1c)),
              at * moved_to(seat + glm::vec3(0, 0.08f, 0)));
}

const MapSolid* nearest(const Spot& s, std::string_view name) {
  const auto away = [&](const MapSolid& solid) {
    return glm::distance(glm::vec3(solid.a), glm::vec3(s.at[3])) + (solid.name == name ? 0.0f : 1e3f);
  };
  const auto found = std::ranges::min_element(s.map.solids, {}, away);
  return found != s.map.solids.end() && found->name == name ? &*found : nullptr;
}

// Along the wall of the place, under a roof of its own.
void bike_shed(const Spot& s) {
  const MapSolid* wall = nearest(s, "BrickWall");
  if (!wall) return;
  const auto side = float(wall->a.x > s.at[3].x ? -1 : 1), out = float(wall->b.z) / 2;
  const Spot at{s.scene, s.map, moved_to({wall->a.x, 0, wall->a.z}, side * PI / 2)};
  constexpr std::uint32_t COLOURS[] = {0xd8402c, 0x2f8fd0, 0xe0b030, 0x3f9a5a};
  for (int i = 0; i < 4; i++)
    bicycle(at, {0.85f * (float(i) - 1.5f), 0, out + 0.06f + 0.05f * float(i % 2)}, i % 2 ? PI : 0,
            COLOURS[i]);
  // So high that nobody jumps with his eyes into the roof.
  const auto top = float(wall->b.y);
  for (const float x : {-1.9f, 1.9f})
    at.block(Look::metal, {0.1f, 2.82f - top, 0.1f}, {x, (2.82f + top) / 2, 0}, 0x3a4148);
  at.block(Look::metal, {4.6f, 0.06f, 1.6f}, {0, 2.85f, 0.6f}, 0x7a8a94);
  at.scene.add("Street", Look::white, box({3, 0.05f, 0.1f}), at.at * moved_to({0, 2.79f, 0.5f}));
  at.scene.lamp("Under", glow(0xe4f0ff, 3, 6), at.at * glm::vec4(0, 2.5f, 0.9f, 1));
  at.block(Look::plain, {2.2f, 0.34f, 0.05f}, {0, 3.07f, 1.36f}, 0x2a5a8a);
  at.scene.add("Skyline", Look::murals, decal({2, 0.25f}, label(Label::bikes)),
               at.at * moved_to({0, 3.07f, 1.39f}), true);
}

// On the roof of the nearest stairs; its birds are at home.
void pigeon_loft(const Spot& s) {
  const MapSolid* stairs = nearest(s, "StairHouse");
  if (!stairs) return;
  const Spot at{
      s.scene, s.map,
      moved_to(glm::vec3(stairs->a) + glm::vec3(0, stairs->b.y / 2, 0), float(stairs->yaw) * PI / 180)};
  at.block(Look::plain, {3.2f, 1.5f, 2.2f}, {0, 0.95f, 0}, 0x3f7a72);
  at.block(Look::plain, {3.6f, 0.12f, 2.7f}, {0, 1.76f, 0}, 0xb8452c);
  for (const float z : {-1.0f, 1.0f}) {
    for (int hole = 0; hole < 10; hole++)
      at.block(Look::plain, {0.36f, 0.4f, 0.04f},
               {0.6f * float(hole % 5 - 2), hole < 5 ? 0.65f : 1.25f, z * 1.1f}, 0x14120f);
    at.block(Look::plain, {3.2f, 0.05f, 0.3f}, {0, 0.4f, z * 1.2f}, 0xd8c8a0);
    for (int bird = 0; bird < 5; bird++) {
      const glm::vec3 foot{0.62f * float(bird - 2) + 0.15f * z, bird % 2 ? 1.82f : 0.42f,
                           z * (bird % 2 ? 0.9f : 1.24f)};
      at.put(Look::plain, ball({0.08f, 0.08f, 0.14f}, 6, 4), foot + glm::vec3(0, 0.09f, 0),
             bird % 3 ? 0x8a94a4 : 0xe8e8ec);
      at.put(Look::plain, ball({0.045f, 0.045f, 0.05f}, 5, 3), foot + glm::vec3(0, 0.2f, z * 0.11f),
             0x4a5a6a);
    }
  }
}

constexpr struct {
  std::string_view name;
  void (*build)(const Spot& spot);
} LANDMARKS[] = {{"fountain", fountain},
                 {"gantry_crane", gantry_crane},
                 {"signal_box", signal_box},
                 {"bike_shed", bike_shed},
                 {"pigeon_loft", pigeon_loft}};

}  // namespace

void add_landmarks(Scene& scene, const ZrvMapData& map) {
  for (const MapZone& zone : map.zones) {
    if (zone.landmark.empty()) continue;
    const auto* known = std::ranges::find(LANDMARKS, zone.landmark, [](const auto& row) { return row.name; });
    if (known == std::end(LANDMARKS)) {
      std::fprintf(stderr, "%s: nobody builds a %s\n", map.id.c_str(), zone.landmark.c_str());
      std::abort();
    }
    known->build({scene, map, moved_to(zone.at)});
  }
}

}  // namespace zrv::assets
