#include "tools/map_tool/ways.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "tools/map_tool/floor_path.h"
#include "tools/map_tool/way_edges.h"

namespace zrv::map_tool {
namespace {

// A walled yard of 38 by 38 metres.
struct Yard {
  Yard() {
    map.half = {20, 20};
    map.spawns["turf"]["red"] = {{-15, 0.1, -15}};
  }

  void box(const Vec3& centre, const Vec3& size) {
    map.solids.push_back({.name = "Box", .a = centre, .b = size});
  }
  void ramp(const Vec3& a, const Vec3& b) {
    map.solids.push_back({.ramp = true, .name = "Ramp", .a = a, .b = b});
  }

  ZrvMapData map;
};

// The game refuses a graph in several parts or with too many nodes.
void expect_sound_ways(const Yard& yard) {
  const ZrvArena arena(yard.map);
  const Ways ways = find_ways(arena, Floor(arena));
  EXPECT_GT(ways.nodes.size(), 20u);
  EXPECT_LT(ways.nodes.size(), 100u);
  EXPECT_EQ(std::ranges::count(largest_part(ways), false), 0);
}

TEST(Ways, LeaveOutWhatNobodyReachesOnFoot) {
  Yard yard;
  yard.map.spawns["turf"]["red"].push_back({10, 3.1, 10});
  yard.box({10, 1.5, 10}, {6, 3, 6});
  expect_sound_ways(yard);
}

// Whoever stands in its middle tries the nodes behind its walls, which are nearer than those at its ends.
TEST(Ways, DontCrowdAroundANarrowAlley) {
  Yard yard;
  for (const double side : {-1.0, 1.0}) {
    yard.box({side * 0.55, 1.5, 0}, {0.3, 3, 6.8});
    yard.box({side * 3.4, 1.5, 0}, {0.2, 3, 6.8});
    for (int i = 0; i < 4; ++i) yard.box({side * (i % 2 ? 1.45 : 2.55), 1.5, 2.2 * i - 3.3}, {1.5, 3, 0.2});
  }
  expect_sound_ways(yard);
}

// Nodes in rows leave out the corner between this lane and the yard behind it.
TEST(Ways, LeadAroundACornerAtOnce) {
  Yard yard;
  yard.box({0, 1.5, 0}, {1, 3, 3.4});
  yard.box({8, 1.5, 3.8}, {12, 3, 2.4});
  yard.box({8, 1.5, -2.2}, {12, 3, 1});
  yard.box({14.5, 1.5, 0.8}, {1, 3, 7});
  const ZrvArena arena(yard.map);
  const Ways ways = find_ways(arena, Floor(arena));
  const auto nearest = [&](const Vec3& at) {
    const auto node =
        std::ranges::min_element(ways.nodes, {}, [&](const Vec3& n) { return glm::distance(n, at); });
    return static_cast<std::size_t>(node - ways.nodes.begin());
  };
  EXPECT_LT(way_lengths(ways, nearest({5, 0, 0}))[nearest({0, 0, 5})], 10.0);
}

// It is too high to step up, but low enough to walk over its edge without a fall.
TEST(FloorPath, LeadsRoundALedge) {
  Yard yard;
  yard.box({0, 0.075, 0}, {6, 0.15, 6});
  yard.ramp({-5, 0, 0}, {-3, 0.15, 0});
  const ZrvArena arena(yard.map);
  const Floor floor(arena);
  FloorWays ways(arena, floor);
  const std::vector<Vec3> path = floor_path(ways, {{2, 0.15, 0}}, {{4, 0, 0}});
  ASSERT_FALSE(path.empty());
  EXPECT_LT(std::ranges::min(path, {}, &Vec3::x).x, -3.0);
}

}  // namespace
}  // namespace zrv::map_tool
