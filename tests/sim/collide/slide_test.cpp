#include <gtest/gtest.h>

#include "sim/collide/gap.h"
#include "tests/sim/collide/block_scene.h"
#include "tests/sim/collide/walker.h"

namespace zrv {
namespace {

Body block(const Vec3& centre, const Vec3& size, double yaw = 0.0) {
  Body body;
  body.shape = box_shape(size);
  body.centre = centre;
  body.axes = yaw_axes(yaw);
  return body;
}

struct Slide : testing::Test {
  Slide() { world.add(block({0, -0.5, 0}, {100, 1, 100})); }

  CollisionWorld world;
};

constexpr double SPEEDS[] = {2.75, 5.0, 7.5, 9.375};

TEST_F(Slide, ClimbsAndDescendsFireEscapesWithoutLeavingTheFloor) {
  const CollisionWorld street = block_world();
  for (const double speed : SPEEDS) {
    SCOPED_TRACE(speed);
    Walker walker{street, {{-11.15, 0, 18}, {}, true}};
    const auto keeps_on_floor = [&](const Vec3& way, int ticks) {
      for (int i = 0; i < ticks; ++i) {
        walker.step(way * speed);
        ASSERT_TRUE(walker.now.grounded) << i << " at height " << walker.now.feet.y;
      }
    };
    const int ticks = int(11.0 / speed * 30.0);
    keeps_on_floor({0, 0, -1}, ticks);
    EXPECT_NEAR(walker.now.feet.y, 6.35, 0.01);  // on the landing
    keeps_on_floor({-1, 0, 0}, ticks / 10);
    keeps_on_floor({1, 0, 0}, ticks / 10);
    keeps_on_floor({0, 0, 1}, ticks);
    EXPECT_NEAR(walker.now.feet.y, 0.0, 0.01);
  }
}

TEST_F(Slide, StepsOverLedgesOfTenCentimetres) {
  const struct {
    double height;
    bool climbed;
  } cases[] = {{0.03, true}, {0.10, true}, {0.11, false}, {0.15, false}, {0.2, false}, {0.5, false}};
  for (const auto& [height, climbed] : cases)
    for (const double speed : SPEEDS)
      for (const double angle : {0.0, 0.5, 1.2}) {
        SCOPED_TRACE(testing::Message() << height << " m at " << speed << " m/s, " << angle);
        const BodyId ledge = world.add(block({0, height / 2, -22}, {80, height, 40}));
        Walker walker{world, {{0, 0, 0}, {}, true}};
        for (int i = 0, ticks = int(15.0 / speed * 30.0); i < ticks; ++i) {
          walker.step(forward(angle) * speed);
          ASSERT_TRUE(walker.now.grounded) << i;
        }
        EXPECT_NEAR(walker.now.feet.y, climbed ? height : 0.0, 0.01);
        world.remove(ledge);
      }
}

TEST_F(Slide, WalksRampsUpTo45DegreesOntoTheirPlatforms) {
  for (const double degrees : {10.0, 25.0, 35.0, 45.0, 50.0})
    for (const double speed : SPEEDS) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees at " << speed << " m/s");
      const bool walkable = degrees <= 45.0;
      const double height = 2.0, run = height / std::tan(degrees * PI / 180.0);
      const BodyId slope = world.add(ramp({0, 0, -1}, {0, height, -1 - run}, 1.6, 0.2));
      const BodyId platform = world.add(block({0, height / 2, -1 - run - 5}, {4, height, 10}));
      Walker walker{world, {{0.2, 0, 0}, {}, true}};
      const int ticks = int((run + 3.0) / speed * 30.0) + 1;
      for (const double way : {-1.0, 1.0}) {
        for (int i = 0; i < ticks; ++i) {
          walker.step({0, 0, way * speed});
          ASSERT_TRUE(walker.now.grounded || !walkable) << i << " at height " << walker.now.feet.y;
        }
        EXPECT_NEAR(walker.now.feet.y, walkable && way < 0.0 ? height : 0.0, 0.01);
      }
      world.remove(slope);
      world.remove(platform);
    }
}

TEST_F(Slide, StandsStillOnSlopes) {
  for (const double degrees : {12.0, 33.0, 44.9}) {
    const double run = 3.0 / std::tan(degrees * PI / 180.0);
    const BodyId slope = world.add(ramp({0, 0, -1}, {run * 0.6, 3, -1 - run * 0.8}, 2, 0.2));
    for (int start = 1; start < 20; ++start) {
      const double part = start / 20.0;
      Walker walker{world, {{run * 0.6 * part, 3 * part + 0.2, -1 - run * 0.8 * part}, {}, false}};
      for (int i = 0; i < 10; ++i) walker.step({});
      const Vec3 landed = walker.now.feet;
      for (int i = 0; i < 100; ++i) walker.step({});
      EXPECT_TRUE(walker.now.grounded);
      EXPECT_EQ(walker.now.feet, landed) << degrees << " degrees, at " << part;
    }
    world.remove(slope);
  }
}

// Too narrow to fall through, too steep to stand: he must still be able to jump out.
TEST_F(Slide, StandsWhenWedgedBetweenEdges) {
  world.add(block({0, 0.5, -1.3}, {4, 1, 2}));
  world.add(block({0, 0.5, 1.3}, {4, 1, 2}));
  Walker walker{world, {{0, 1.5, 0.02}, {}, false}};
  for (int i = 0; i < 60; ++i) walker.step({});
  EXPECT_TRUE(walker.now.grounded);
  EXPECT_GT(walker.now.feet.y, 0.5);
  for (int i = 0; i < 30; ++i) walker.step({0, 0, 5}, i == 0);
  EXPECT_GT(walker.now.feet.z, 2.5);
}

TEST_F(Slide, JumpsOntoWhatIs70CentimetresHigh) {
  for (const double height : {0.5, 0.7, 0.75, 1.0})
    for (const double speed : SPEEDS) {
      const BodyId crate = world.add(block({0, height / 2, -8}, {4, height, 10}));
      Walker walker{world, {{0, 0, -2}, {}, true}};
      for (int i = 0; i < 30; ++i) walker.step({0, 0, -speed}, i == 10);
      EXPECT_TRUE(walker.now.grounded);
      EXPECT_NEAR(walker.now.feet.y, height <= 0.7 ? height : 0.0, 0.01) << height << " at " << speed;
      world.remove(crate);
    }
}

TEST_F(Slide, EndsAJumpAtTheHeightOfItsStart) {
  for (int start = 0; start < 20; ++start) {
    Walker walker{world, {{start * 0.037, 0, start * 0.011}, {}, true}};
    walker.step({}, true);
    int ticks = 1;
    while (!walker.now.grounded && ticks < 100) {
      walker.step({3, 0, 1});
      ++ticks;
    }
    EXPECT_EQ(ticks, 16) << start;
  }
}

// Along a wall he keeps the part of his speed that the wall allows, without jitter.
TEST_F(Slide, GlidesAlongWallsAtAnyAngle) {
  for (const double turned : {0.0, 0.4, 1.0, 2.2}) {
    const Axes wall = yaw_axes(turned);  // its face looks along wall.z
    const BodyId id = world.add(block(wall.z * -0.5 + UP * 1.5, {60, 3, 1}, turned));
    for (int degrees = -85; degrees <= 85; degrees += 10) {
      SCOPED_TRACE(testing::Message() << "wall " << turned << ", way " << degrees);
      const double along = 5.0 * std::sin(degrees * PI / 180.0);
      const Vec3 wish = wall.x * along - wall.z * (5.0 * std::cos(degrees * PI / 180.0));
      Walker walker{world, {wall.z * 0.5, {}, true}};
      for (int i = 0; i < 60; ++i) {
        const Vec3 before = walker.now.feet;
        walker.step(wish);
        ASSERT_TRUE(walker.now.grounded);
        if (i < 55 - std::abs(degrees) / 2) continue;
        EXPECT_NEAR(glm::dot(walker.now.feet - before, wall.x), along / 30.0, 0.0015);
        EXPECT_NEAR(glm::dot(walker.now.feet, wall.z), 0.352, 0.0015);
      }
    }
    world.remove(id);
  }
}

// Between two walls that meet at this angle: he comes to rest, and gets out again by turning round.
TEST_F(Slide, RestsInWedgesAndWalksOutOfThem) {
  for (const double degrees : {15.0, 30.0, 60.0, 90.0, 120.0, 150.0})
    for (const double aim : {-0.4, -0.2, 0.0, 0.1, 0.35}) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees, aim " << aim);
      CollisionWorld wedge;
      wedge.add(block({0, -0.5, 0}, {100, 1, 100}));
      for (const double side : {-1.0, 1.0}) {
        const Axes axes = yaw_axes(side * degrees * PI / 360.0);  // z runs along the inner face
        wedge.add(
            block(axes.z * 10.0 + axes.x * (side * 0.5) + UP * 1.5, {1, 3, 24}, side * degrees * PI / 360.0));
      }
      Walker walker{wedge, {{0, 0, 8}, {}, true}};
      for (int i = 0; i < 150; ++i) walker.step(forward(aim) * 7.5);
      const Vec3 rest = walker.now.feet;
      if (std::abs(aim) * 180.0 / PI < 90.0 - degrees / 2.0) {
        for (int i = 0; i < 30; ++i) {
          walker.step(forward(aim) * 7.5);
          EXPECT_LT(glm::distance(walker.now.feet, rest), 0.003);
          EXPECT_LT(glm::length(walker.now.velocity), 0.01);
        }
      }
      for (int i = 0; i < 30; ++i) walker.step({0, 0, 5});
      EXPECT_GT(walker.now.feet.z - rest.z, 3.0);
    }
}

TEST_F(Slide, IsPushedOutByMovingBodiesButNotIntoWalls) {
  world.add(block({2.6, 1.5, 0}, {0.2, 3, 20}));  // its face is at x = 2.5
  Body truck = block({0, 1.3, 0}, {2.0, 2.5, 4.8});
  truck.fixed = false;
  truck.layers = ENVIRONMENT_LAYER;
  const struct {
    const char* name;
    Vec3 fighter, truck;
    Vec3 expected;
  } cases[] = {
      {"from its side", {-0.9, 0, 0}, {0, 0, 0}, {-1.352, 0, 0}},
      {"from its front", {0, 0, -2.3}, {0, 0, 0}, {0, 0, -2.752}},
      {"up to the wall and no farther", {2.1, 0, 0}, {1.1, 0, 0}, {2.148, 0, 0}},
      {"not through the wall", {2.1, 0, 0}, {1.9, 0, 0}, {2.148, 0, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    truck.centre = c.truck + UP * 1.3;
    const BodyId id = world.add(truck);
    Walker walker{world, {c.fighter, {}, true}};
    walker.step({});
    EXPECT_LT(glm::distance(walker.now.feet, c.expected), 0.003)
        << walker.now.feet.x << " " << walker.now.feet.z;
    EXPECT_FALSE(world.capsule_overlaps(0.35, 1.8, walker.now.feet + UP * 0.9, WORLD_LAYER));
    for (int i = 0; i < 30; ++i) walker.step({0, 0, -5});
    EXPECT_LT(walker.now.feet.z, c.expected.z - 3.0);
    world.remove(id);
  }
}

// A fire engine drives through a fighter who pushes against it, along a wall.
TEST_F(Slide, IsNeverDrivenThroughAWall) {
  world.add(block({2.2, 1.5, 0}, {1, 3, 60}));  // 0.7 m between truck and wall
  Body truck = block({0, 1.3, 20}, {2.0, 2.5, 4.8});
  truck.fixed = false;
  truck.layers = ENVIRONMENT_LAYER;
  const BodyId id = world.add(truck);
  for (const double x : {-0.9, -0.3, 0.0, 0.4, 0.8, 1.3}) {
    Walker walker{world, {{x, 0, 0}, {}, true}};
    for (double z = 20.0; z > -20.0; z -= 0.4) {
      world.move(id, {0, 1.3, z});
      walker.step({0, 0, 5});
      ASSERT_FALSE(world.capsule_overlaps(0.35, 1.8, walker.now.feet + UP * 0.9, WORLD_LAYER))
          << x << " " << z;
      ASSERT_LT(walker.now.feet.y, 0.01);
    }
  }
}

}  // namespace
}  // namespace zrv
