// The map that is shipped, walked by fighters.
#include <gtest/gtest.h>

#include <algorithm>

#include "base/log.h"
#include "base/random.h"
#include "base/resources.h"
#include "project_paths.h"
#include "sim/map/arena.h"
#include "sim/map/maps.h"
#include "tests/sim/collide/walker.h"

namespace zrv {
namespace {

struct Block : testing::Test {
  LogCapture log;
  const Resources resources{{ZRV_SOURCE_DIR "/assets"}};
  const ZrvMaps maps{resources};
  const ZrvMapData* map = maps.load_map(ZrvMaps::DEFAULT);

  void SetUp() override {
    ASSERT_NE(map, nullptr);
    EXPECT_TRUE(log.errors().empty()) << log.errors()[0];
  }
};

void add_barrels(ZrvArena& arena) {
  for (const Vec3& at : arena.map().environment.barrels) {
    Body barrel;
    barrel.shape = cylinder_shape(0.38, 1.0);
    barrel.centre = at + UP * 0.5;
    barrel.layers = ENVIRONMENT_LAYER;
    arena.world().add(barrel);
  }
}

TEST_F(Block, NobodyLeavesHangsOrIsStuck) {
  ZrvArena arena(*map);
  add_barrels(arena);
  const std::vector<int>& nodes = map->routes.ids();
  for (int number = 0; number < 400; ++number) {
    Random random(static_cast<std::uint64_t>(number));
    const auto start = static_cast<std::size_t>(random.whole(0, static_cast<std::int64_t>(nodes.size()) - 1));
    Walker walker{arena.world(), {map->routes.position(nodes[start]), {}, false}};
    Vec3 wish{0.0};
    int in_air = 0;
    for (int tick = 0; tick < 900; ++tick) {
      if (random.whole(0, 30) == 0)
        wish = yaw_axes(random.real(-PI, PI)).z * (random.whole(0, 1) == 0 ? 5.0 : 9.375);
      walker.step(wish, random.whole(0, 31) == 0);
      const Vec3& feet = walker.now.feet;
      in_air = walker.now.grounded ? 0 : in_air + 1;
      ASSERT_LT(in_air, 45) << "walk " << number << " hangs at tick " << tick;
      ASSERT_TRUE(feet.y >= 0.0 && std::abs(feet.x) < map->half.x - 1.3 &&
                  std::abs(feet.z) < map->half.y - 1.3)
          << "walk " << number << " tick " << tick << ": " << feet.x << " " << feet.y << " " << feet.z;
    }
    ASSERT_TRUE(finds_a_way_out(arena.world(), walker.now)) << "walk " << number;
  }
}

using Points = std::vector<Vec3>;

void expect_twins(const char* what, const Points& points, const Points& others) {
  for (const Vec3& at : points) {
    const Vec3 twin{-at.x, at.y, -at.z};
    EXPECT_TRUE(std::ranges::any_of(others, [&](const Vec3& v) { return glm::length(v - twin) < 1e-6; }))
        << what << " at " << at.x << " " << at.y << " " << at.z;
  }
}

// Turned by half a turn the block is the same, so no side has the better half.
TEST_F(Block, IsFair) {
  Points pieces, guns, powerups, cover;
  const ZrvArena arena(*map);
  for (const ArenaPiece& piece : arena.pieces()) pieces.push_back(piece.centre);
  for (const auto& gun : map->heavy.mounted_mg) guns.push_back(gun.at);
  for (const PowerupSpot& spot : map->powerups) powerups.push_back(spot.at);
  for (int i = 0; i < map->cover->size(); ++i) cover.push_back(map->cover->point(i).position);
  expect_twins("piece", pieces, pieces);
  expect_twins("turret", guns, guns);
  expect_twins("power-up", powerups, powerups);
  expect_twins("cover", cover, cover);
  expect_twins("belt gun", map->heavy.belt_mg, map->heavy.belt_mg);
  expect_twins("armour", map->heavy.armor, map->heavy.armor);
  expect_twins("barrel", map->environment.barrels, map->environment.barrels);
  expect_twins("spawn point", map->spawn_points("turf", "red"), map->spawn_points("turf", "blue"));
  expect_twins("spawn point", map->spawn_points("turf", "blue"), map->spawn_points("turf", "red"));
}

}  // namespace
}  // namespace zrv
