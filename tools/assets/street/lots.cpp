// The ground of maps that go by their setting: lanes, tracks and the marks of the zones.
#include <algorithm>
#include <cmath>
#include <set>

#include "assets/street/setting.h"
#include "assets/street/street.h"

namespace zrv::assets {
namespace {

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
    const auto yaw = float(solid.yaw) * 3.14159265f / 180;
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

}  // namespace

void add_lot(Scene& scene, const ZrvMapData& map, const Setting& setting) {
  spread_ground(scene, setting.ground, setting.ground_tint);
  add_lanes(scene, map);
  add_tracks(scene, map);
  if (setting.beyond == Setting::Beyond::harbour) add_bays(scene, map);
  for (const MapZone& zone : map.zones)
    if (zone.at.y < 0.1) mark_zone(scene, zone);
}

}  // namespace zrv::assets
