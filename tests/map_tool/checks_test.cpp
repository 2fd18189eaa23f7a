// Broken maps spoil whole matches, so those that are shipped are gone over, and the faults are known to be
// found.
#include "tools/map_tool/checks.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/resources.h"
#include "project_paths.h"
#include "sim/map/maps.h"
#include "tools/map_tool/passage.h"

namespace zrv::map_tool {
namespace {

using testing::Contains;
using testing::IsEmpty;
using testing::StartsWith;

std::vector<std::string> faults_of(const ZrvMapData& map) {
  ZrvArena arena(map);
  add_barrels(arena);
  return check_map(arena, Floor(arena));
}

struct Checks : testing::Test {
  const Resources resources{{ZRV_SOURCE_DIR "/assets"}};
  const ZrvMaps maps{resources};
};

class ShippedMap : public Checks, public testing::WithParamInterface<std::string> {};
INSTANTIATE_TEST_SUITE_P(Maps, ShippedMap,
                         testing::ValuesIn(ZrvMaps(Resources{{ZRV_SOURCE_DIR "/assets"}}).ids()),
                         [](const auto& map) { return map.param; });

TEST_P(ShippedMap, IsSound) {
  const ZrvMapData* map = maps.load_map(GetParam());
  ASSERT_NE(map, nullptr);
  EXPECT_THAT(faults_of(*map), IsEmpty());
}

void add_box(ZrvMapData& map, const Vec3& centre, const Vec3& size) {
  map.solids.push_back({.name = "Box", .a = centre, .b = size});
}

// All in one map, since going over it takes its time.
TEST_F(Checks, FindFaults) {
  ZrvMapData map = *maps.load_map(ZrvMaps::DEFAULT);
  const auto ramp = [&](const Vec3& a, const Vec3& b) {
    map.solids.push_back({.ramp = true, .name = "Ramp", .a = a, .b = b});
  };
  std::vector<std::string> expected;
  const auto expect = [&](const char* fault) { expected.push_back(fault); };

  expect("a fighter can leave the map"), ramp({0, 0, 24}, {0, 4, 33});
  expect("high place near the outer wall"), ramp({-6, 0, 15}, {-6, 3.5, 25});
  expect("spawn point in a solid"), add_box(map, map.spawn_points("turf", "red")[0], {1, 1, 1});
  expect("spawn point in the fire engine's way"), map.spawns["turf"]["red"][1].z = -28.5;
  expect("Free For All begins in sight of an enemy"), map.spawns["ffa"]["all"][2] = {22, 0.1, -2};
  expect("a match begins at a heavy weapon"), map.heavy.belt_mg[0] = map.spawns["turf"]["blue"][3];
  expect("nobody gets to the armour"), map.heavy.armor[0].y = 9.0;
  expect("something stands on a drive-by lane"), add_box(map, {3, 0, 5}, {1, 2, 1});
  expect("something stands where homies get out"), add_box(map, {4.8, 0, -5}, {1, 2, 1});
  expect("fire engine's route blocked"), add_box(map, {30, 0, 28}, {1, 2, 1});
  expect("blocked route"), add_box(map, {0, 0, -12}, {20, 4, 0.1});
  expect("turret without room to turn");
  add_box(map, map.heavy.mounted_mg[0].at + Vec3{1.2, 0, 0}, {0.1, 4, 2});
  // It looks at the ground on which red arrives: too much for blue, while red gains nothing there.
  expect("turret too strong for blue"), map.heavy.mounted_mg.push_back({{-24.5, 0, 0}, 0.0});
  expect("zone taken from the floor above"), map.zones[2].at = {-18, 3, 12};
  expect("not exactly 4 barrels"), map.environment.barrels.pop_back();
  expect("low cover too high");
  for (MapSolid& solid : map.solids)
    if (solid.name == "LowWall") solid.b.y = 4.0;

  const std::vector<std::string> faults = faults_of(map);
  for (const std::string& fault : expected) EXPECT_THAT(faults, Contains(StartsWith(fault)));
}

}  // namespace
}  // namespace zrv::map_tool
