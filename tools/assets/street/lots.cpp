// The ground of maps that go by their setting: lanes, tracks and the marks of the zones.
#include <algorithm>
#include <array>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>
#include <set>

#include "assets/lib/noise.h"
#include "assets/street/setting.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

constexpr float PI = 3.14159265f;
constexpr std::uint32_t YELLOW = 0xd0a23c, WHITE = 0xb9b8ac;

// Two lines beside each lane, and a broken one between two that lie side by side.
void add_lanes(Scene& scene, const ZrvMapData& map) {
  const float length = float(map.driveby_along_x ? map.half.x : map.half.y) - 1.5f;
  const auto line = [&](float across, float along, float long_, float wide, std::uint32_t colour) {
    if (map.driveby_along_x)
      paint(scene, {along, across}, {long_, wide}, colour);
    else
      paint(scene, {across, along}, {wide, long_}, colour);
  };
  const std::set<double> lanes(map.driveby_lanes.begin(), map.driveby_lanes.end());
  const auto low = float(*lanes.begin()), high = float(*lanes.rbegin());
  const bool side_by_side = high - low < 8;
  for (float along = 1.5f - length; along < length; along += 3.4f)
    for (const double lane : lanes)
      if (!side_by_side || lane == *lanes.begin())
        line(side_by_side ? (low + high) / 2 : float(lane), along, 1.9f, 0.14f, YELLOW);
  for (const double lane : lanes)
    for (const float side : {-2.4f, 2.4f}) {
      const float across = float(lane) + side;
      if (!side_by_side || across < low || across > high) line(across, 0, 2 * length, 0.14f, WHITE);
    }
}

// Rails under all wagons that stand in one line, from wall to wall.
void add_tracks(Scene& scene, const ZrvMapData& map) {
  std::set<double> tracks;
  for (const MapSolid& solid : map.solids)
    if (solid.name.ends_with("Wagon")) tracks.insert(solid.a.x);
  const float length = float(map.half.y) - 1;
  for (const double track : tracks) {
    const auto x = float(track);
    for (float z = 0.35f - length; z < length; z += 0.7f)
      scene.add("Markings", Look::plain, coloured(box({2.5f, 0.02f, 0.26f}), tint(0x3a2c20)),
                moved_to({x, 0.01f, z}));
    for (const float side : {-0.75f, 0.75f})
      scene.add("Markings", Look::plain, coloured(box({0.075f, 0.07f, 2 * length}), tint(0xa8a098)),
                moved_to({x + side, 0.045f, 0}));
  }
}

// A frame on the ground around each container that stands there.
void add_bays(Scene& scene, const ZrvMapData& map) {
  for (const MapSolid& solid : map.solids) {
    if (solid.name != "Container" || solid.a.y > solid.b.y) continue;
    const auto yaw = float(solid.yaw) * PI / 180;
    const glm::mat4 at = moved_to({solid.a.x, 0, solid.a.z}, yaw);
    const glm::vec2 half = glm::vec2(solid.b.x, solid.b.z) / 2.0f + 0.35f;
    for (const float side : {-1.0f, 1.0f}) {
      const glm::vec4 end = at * glm::vec4(side * half.x, 0, 0, 1),
                      flank = at * glm::vec4(0, 0, side * half.y, 1);
      paint(scene, {end.x, end.z}, {0.12f, 2 * half.y}, YELLOW, yaw);
      paint(scene, {flank.x, flank.z}, {2 * half.x, 0.12f}, YELLOW, yaw);
    }
  }
}

// A road of concrete between the tracks: its slabs stand out from the ballast.
void add_slabs(Scene& scene, const ZrvMapData& map) {
  // They end where the picture has its joints.
  constexpr float LONG = 5, WIDE = 5.5f, JOINT = 0.625f;
  const float reach = float(map.half.y) - 1;
  for (float from = -reach, to = from; from < reach; from = to) {
    to = std::min(LONG * std::floor((from - JOINT) / LONG + 1.01f) + JOINT, reach);
    for (const float side : {-1.0f, 1.0f}) {
      const float own = hash01(int(from), int(side) + 1, 471);
      scene.add("Ground", Look::concrete,
                coloured(box({WIDE, 0.008f, to - from}), tint(0x8a8c94, 0.4f + 0.25f * own)),
                moved_to({side * WIDE / 2, 0.004f, (from + to) / 2}));
    }
  }
}

// Which way the lorries go, on both sides of the middle.
void add_arrows(Scene& scene, float reach) {
  constexpr std::array HEAD{glm::vec2(-0.55f, 0), glm::vec2(0.55f, 0), glm::vec2(0, 1.1f)};
  const Mesh head = placed(extruded(HEAD, 0.006f), glm::rotate(glm::mat4(1), -PI / 2, glm::vec3(1, 0, 0)));
  for (const float side : {-1.0f, 1.0f})
    for (float z = 7 - reach; z < reach; z += 13) {
      const glm::vec2 at{side * 3.0f, side * z};
      paint(scene, at, {0.2f, 2.2f}, WHITE);
      scene.add("Markings", Look::plain, coloured(head, tint(WHITE, 0.75f)),
                moved_to({at.x, 0.0155f, at.y - side * 1.1f}, side > 0 ? 0 : PI));
    }
}

// A star for everybody who has won here; flat, its top along -z.
Mesh star(float radius) {
  std::vector<glm::vec2> outline;
  for (int i = 0; i < 10; i++) {
    const float turn = PI * float(i) / 5, reach = i % 2 ? radius * 0.4f : radius;
    outline.emplace_back(-reach * std::sin(turn), reach * std::cos(turn));
  }
  Mesh flat;
  for (const glm::vec2 point : outline) flat.vertices.push_back({.at = {point.x, 0, -point.y}});
  flat.triangles = triangulated(outline);
  return flat;
}

// Pavements along the boulevard with light in their edges, and a carpet before each door.
void add_promenade(Scene& scene, const ZrvMapData& map) {
  constexpr float DEEP = 2.3f;
  const Mesh gold = coloured(star(0.42f), tint(0xe0b050));
  for (const MapBuilding& house : map.buildings) {
    const MapRect& r = house.rect;
    const bool west = r.x < 0;
    const float wall = float(west ? r.x + r.width : r.x), out = west ? 1.0f : -1.0f,
                middle = float(r.z + r.depth / 2), edge = wall + out * DEEP;
    const auto depth = float(r.depth);
    scene.add("Markings", Look::plain, coloured(box({DEEP, 0.012f, depth}), tint(0x6a5a78)),
              moved_to({wall + out * DEEP / 2, 0.006f, middle}));
    scene.add("Markings", Look::plain, coloured(box({0.3f, 0.016f, depth}), tint(0xb8b0c0)),
              moved_to({edge, 0.008f, middle}));
    scene.add("Street", tube_light(int(std::abs(r.z)) / 7), box({0.07f, 0.02f, depth - 0.4f}),
              moved_to({edge, 0.012f, middle}));
    for (float z = 1.2f - depth / 2; z < depth / 2 - 1; z += 1.9f)
      scene.add("Markings", Look::plain, gold,
                moved_to({wall + out * DEEP * 0.58f, 0.018f, middle + z}, out * PI / 2));
    for (const auto& [from, to] : door_spans(house, west ? Compass::east : Compass::west)) {
      const auto z = float(west ? r.z + r.depth - (from + to) / 2 : r.z + (from + to) / 2),
                 wide = float(to - from);
      const auto carpet = [&](glm::vec2 size, std::uint32_t colour, float high, float off) {
        scene.add("Markings", Look::plain, coloured(box({size.x, high, size.y}), tint(colour)),
                  moved_to({wall + out * (off + size.x / 2), high / 2, z}));
      };
      carpet({DEEP + 1.25f, wide}, 0xd0a040, 0.026f, -0.05f);  // from the floor of the house
      carpet({DEEP + 0.9f, wide - 0.3f}, 0x7a1a3c, 0.032f, 0.15f);
    }
  }
}

}  // namespace

void add_inlays(Scene& scene, const std::string& node, glm::vec2 low, glm::vec2 high, float y, float apart) {
  constexpr float WIDE = 0.42f;
  const glm::mat4 lying = glm::rotate(glm::mat4(1), -PI / 2, glm::vec3(1, 0, 0));
  const glm::ivec2 count(glm::floor((high - low) / apart));
  const glm::vec2 first = (low + high - apart * glm::vec2(count)) / 2.0f;
  for (int x = 0; x <= count.x; x++)
    for (int z = 0; z <= count.y; z++) {
      const glm::vec2 at = first + apart * glm::vec2(x, z);
      scene.add(node, Look::plain,
                coloured(decal(glm::vec2(WIDE), {}), tint((x + z) % 2 ? 0x4e8078 : 0xa85a48)),
                moved_to({at.x, y, at.y}, PI / 4) * lying);
    }
}

void add_lot(Scene& scene, const ZrvMapData& map, const Setting& setting) {
  spread_ground(scene, setting.ground, setting.ground_tint);
  add_lanes(scene, map);
  add_tracks(scene, map);
  if (setting.beyond == Setting::Beyond::harbour) add_bays(scene, map);
  if (setting.beyond == Setting::Beyond::rails) {
    add_slabs(scene, map);
    add_arrows(scene, float(map.half.y) - 1);
  }
  if (setting.edge == Setting::Edge::neon) add_promenade(scene, map);
  if (setting.edge == Setting::Edge::shops)
    add_inlays(scene, "Markings", 2.0f - glm::vec2(map.half), glm::vec2(map.half) - 2.0f, 0.008f, 4.8f);
  for (const MapZone& zone : map.zones)
    if (zone.at.y < 0.1) mark_zone(scene, map, zone);
}

}  // namespace zrv::assets
