#include "sim/map/arena.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace zrv {
namespace {

ZrvMapData empty_map() {
  ZrvMapData map;
  map.half = {30.0, 30.0};
  return map;
}

ArenaPiece piece(const ZrvArena& arena, std::string_view name, int which = 0) {
  for (const ArenaPiece& piece : arena.pieces())
    if (piece.name == name && which-- == 0) return piece;
  ADD_FAILURE() << "no " << name;
  return {};
}

int count(const ZrvArena& arena, std::string_view name) {
  return static_cast<int>(std::ranges::count(arena.pieces(), name, &ArenaPiece::name));
}

void expect_near(const Vec3& a, const Vec3& b) {
  EXPECT_NEAR(a.x, b.x, 1e-9);
  EXPECT_NEAR(a.y, b.y, 1e-9);
  EXPECT_NEAR(a.z, b.z, 1e-9);
}

struct Building : testing::Test {
  ZrvMapData map = empty_map();
  MapBuilding& house = map.buildings.emplace_back();

  Building() { house.rect = {0.0, 0.0, 10.0, 8.0}; }
};

TEST_F(Building, FloorsDecideAboutWallsCeilingAndLintels) {
  house.doors = {{Compass::south, 0}};
  house.floors = 2;
  const ZrvArena high(map);
  expect_near(piece(high, "Building0Ceiling").centre, {5, 3.15, 4});
  expect_near(piece(high, "Building0Roof").centre, {5, 6.15, 4});
  expect_near(piece(high, "Building0SLintel").size, {1.7, 3.4, 0.35});

  house.floors = 1;
  const ZrvArena low(map);
  EXPECT_EQ(count(low, "Building0Ceiling"), 0);
  expect_near(piece(low, "Building0SLintel").size, {1.7, 0.4, 0.35});
  // The wall on both sides of the door, its outer face flush with the house.
  expect_near(piece(low, "Building0S", 0).size, {0.15, 3.0, 0.35});
  expect_near(piece(low, "Building0S", 1).centre, {5.925, 1.5, 7.825});

  house.storey = 2.5;
  EXPECT_EQ(count(ZrvArena(map), "Building0SLintel"), 0);
}

TEST_F(Building, DoorsAreCountedFromTheCornerOfTheirSide) {
  const struct {
    Compass side;
    Vec3 inside, outside;
  } cases[] = {{Compass::south, {1, 1, 4}, {1, 1, 12}},
               {Compass::east, {5, 1, 7}, {14, 1, 7}},
               {Compass::north, {9, 1, 4}, {9, 1, -4}},
               {Compass::west, {5, 1, 1}, {-4, 1, 1}}};
  for (const auto& open : cases) {
    house.doors = {{open.side, 0}};
    const ZrvArena arena(map);
    for (const auto& c : cases)
      EXPECT_EQ(arena.visible_between(c.inside, c.outside), c.side == open.side)
          << text(open.side) << " " << text(c.side);
  }
}

// A narrow door within a wide one, and one that reaches past the corner.
TEST_F(Building, OverlappingDoorsMakeOneOpening) {
  house.doors = {{Compass::south, 1, 5.0}, {Compass::south, 1, 1.0}, {Compass::south, 4, 4.0}};
  const ZrvArena arena(map);
  for (const double x : {0.6, 2.4, 3.6, 5.4, 7.1, 9.9})
    EXPECT_TRUE(arena.visible_between({x, 1, 4}, {x, 1, 12})) << x;
  for (const double x : {0.4, 6.0, 6.9}) EXPECT_FALSE(arena.visible_between({x, 1, 4}, {x, 1, 12})) << x;
  // The last door's lintel ends with the wall.
  const ArenaPiece last = piece(arena, "Building0SLintel", 1);
  EXPECT_NEAR(last.centre.x + last.size.x / 2, 10.0, 1e-9);
}

TEST_F(Building, FireEscapeLeadsToTheRoof) {
  house.floors = 2;
  for (const Compass side : {Compass::east, Compass::west})
    for (const bool flip : {false, true}) {
      house.stairs = side;
      house.stairs_flip = flip;
      const ZrvArena arena(map);
      const ArenaPiece stairs = piece(arena, "Building0Stairs");
      EXPECT_NEAR(stairs.centre.x, side == Compass::east ? 10.85 : -0.85, 1e-9);
      EXPECT_NEAR(stairs.size.z, 9.72, 0.01);

      // Up the stairs, over the landing and on to the roof.
      const double up = (side == Compass::east) != flip ? -1.0 : 1.0;
      Motion now{{stairs.centre.x, 0.0, 4.0 - up * 5.0}, {}, true};
      const auto walk = [&](const Vec3& to) {
        for (int tick = 0; tick < 120 && flat_distance(now.feet, to) > 0.2; ++tick) {
          const Vec3 way = glm::normalize(Vec3{to.x - now.feet.x, 0.0, to.z - now.feet.z}) * 5.0;
          now.velocity = {way.x, now.grounded ? -0.1 : now.velocity.y - 0.6, way.z};
          now = arena.world().slide(now, 1.0 / 30.0);
        }
      };
      walk({stairs.centre.x, 0, 4.0 + up * 4.5});
      walk({side == Compass::east ? 9.5 : 0.5, 0, 4.0 + up * 4.3});
      walk({5, 0, 4});
      EXPECT_NEAR(now.feet.y, 6.3, 0.05) << text(side) << (flip ? " flipped" : "");
    }
}

TEST(Arena, RampCarriesItsEndPoints) {
  ZrvMapData map = empty_map();
  map.solids.push_back({.ramp = true, .name = "Ramp", .a = {0, 0, 0}, .b = {4, 2, 0}, .width = 2.0});
  const ZrvArena arena(map);
  for (const double part : {0.1, 0.5, 0.9}) {
    const Vec3 at = Vec3{4, 2, 0} * part;
    const auto hit = arena.world().ray(at + UP, at - UP, WORLD_LAYER);
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit->point.y, at.y, 1e-9);
  }
}

TEST(Arena, OnlyTheLevelBlocksSight) {
  ZrvMapData map = empty_map();
  map.solids.push_back({.name = "Wall", .a = {0, 1, 0}, .b = {1, 2, 4}});
  ZrvArena arena(map);
  EXPECT_FALSE(arena.visible_between({-5, 1, 0}, {5, 1, 0}));
  EXPECT_TRUE(arena.visible_between({-5, 2.1, 0}, {5, 2.1, 0}));
  Body barrel;
  barrel.shape = cylinder_shape(0.38, 1.0);
  barrel.centre = {0, 0.5, 10};
  barrel.layers = ENVIRONMENT_LAYER;
  arena.world().add(barrel);
  EXPECT_TRUE(arena.visible_between({-5, 0.5, 10}, {5, 0.5, 10}));
}

// A line past a corner that grazes a fighter's elbow is no way for him.
TEST(Arena, PassagesAreAsWideAsFighters) {
  ZrvMapData map = empty_map();
  map.solids.push_back({.name = "Wall", .a = {0, 1, 0}, .b = {1, 2, 4}});
  const ZrvArena arena(map);
  EXPECT_FALSE(arena.segment_clear({-5, 0, 0}, {5, 0, 0}));
  EXPECT_FALSE(arena.segment_clear({-5, 0, 2.3}, {5, 0, 2.3}));
  EXPECT_TRUE(arena.segment_clear({-5, 0, 2.4}, {5, 0, 2.4}));
  EXPECT_TRUE(arena.segment_clear({0, 0, 0}, {0.04, 0, 0}));
  // Someone who leans on a wall stands closer to it than half his width.
  EXPECT_TRUE(arena.segment_clear({-0.85, 0, -1}, {-0.85, 0, 1}));
}

}  // namespace
}  // namespace zrv
