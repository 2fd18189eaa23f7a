#include "sim/collide/world.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

Body barrel_at(const Vec3& base, int id) {
  Body body;
  body.shape = cylinder_shape(0.38, 1.0);
  body.centre = base + UP * 0.5;
  body.layers = ENVIRONMENT_LAYER;
  body.environment_kind = EnvironmentKind::barrel;
  body.environment_id = id;
  return body;
}

Body truck_at(const Vec3& base) {
  Body body;
  body.shape = box_shape({2.0, 2.5, 4.8});
  body.centre = base + UP * 1.3;
  body.layers = ENVIRONMENT_LAYER;
  body.fixed = false;
  body.environment_kind = EnvironmentKind::truck;
  return body;
}

Body wall_at(double x) {
  Body body;
  body.shape = box_shape({0.35, 3, 6});
  body.centre = {x, 1.5, 0};
  return body;
}

struct World : testing::Test {
  CollisionWorld world;

  // What a shot along +x at chest height meets first.
  BodyId shot(CollisionWorld::Ignored ignored = {}) {
    const auto hit = world.ray({0, 0.8, 0}, {40, 0.8, 0}, SHOT_MASK, ignored);
    return hit ? hit->body : BodyId::none;
  }
};

TEST_F(World, SeesEveryChangeAtTheNextQuery) {
  const BodyId wall = world.add(wall_at(20));
  EXPECT_EQ(shot(), wall);
  const BodyId barrel = world.add(barrel_at({10, 0, 0}, 3));
  EXPECT_EQ(shot(), barrel);
  const BodyId truck = world.add(truck_at({8, 0, 9}));
  EXPECT_EQ(shot(), barrel);
  world.move(truck, {8, 1.3, 0}, PI / 2);
  EXPECT_EQ(shot(), truck);
  EXPECT_NEAR(world.ray({0, 0.8, 0}, {40, 0.8, 0}, SHOT_MASK)->distance, 8 - 2.4, 1e-12);
  world.set_layers(truck, 0);
  EXPECT_EQ(shot(), barrel);
  world.remove(barrel);
  EXPECT_EQ(shot(), wall);
  world.set_layers(wall, 0);
  EXPECT_EQ(shot(), BodyId::none);
  world.set_layers(wall, WORLD_LAYER);
  const BodyId nearer = world.add(wall_at(15));
  EXPECT_EQ(shot(), nearer);
  world.remove(nearer);
  EXPECT_EQ(shot(), wall);
  world.clear();
  EXPECT_EQ(shot(), BodyId::none);
}

TEST_F(World, TellsWhatARayHitAndPassesOverWhatIsIgnored) {
  const BodyId truck = world.add(truck_at({5, 0, 0}));
  const BodyId barrel = world.add(barrel_at({10, 0, 0}, 3));
  const BodyId wall = world.add(wall_at(20));
  const auto hit = world.ray({0, 0.8, 0}, {40, 0.8, 0}, SHOT_MASK, {&truck, 1});
  ASSERT_TRUE(hit);
  EXPECT_EQ(hit->body, barrel);
  EXPECT_EQ(hit->environment_kind, EnvironmentKind::barrel);
  EXPECT_EQ(hit->environment_id, 3);
  const BodyId both[] = {truck, barrel};
  EXPECT_EQ(shot(both), wall);
  EXPECT_FALSE(world.blocked({0, 0.8, 0}, {15, 0.8, 0}, WORLD_LAYER));
  EXPECT_TRUE(world.blocked({0, 0.8, 0}, {15, 0.8, 0}, WALK_MASK));
}

// The way of a fire engine: 0.05 m above the street, past a kerb wall that it touches.
TEST_F(World, SweepsABoxToTheFirstContact) {
  Body ground;
  ground.shape = box_shape({96, 1, 68});
  ground.centre = {0, -0.5, 0};
  world.add(ground);
  const Vec3 size{2, 2.5, 4};
  const Vec3 start{0, 1.3, 0};
  const Vec3 ahead{0, 1.3, -10};
  const struct {
    const char* name;
    Body body;
    double free;
    double yaw = 0.0;
    double climb = 0.0;
  } cases[] = {
      {"nothing", barrel_at({5, 0, -6}, 1), 1.0},
      {"beside, touching", wall_at(1.175), 1.0},
      {"overlap at the start", wall_at(1.1), 0.0},
      {"barrel ahead", barrel_at({0, 0, -7}, 1), (7 - 0.38 - 2) / 10},
      {"barrel at the corner", barrel_at({1.3, 0, -7}, 1), (7 - std::sqrt(0.38 * 0.38 - 0.09) - 2) / 10},
      {"barrel beyond the corner", barrel_at({1.39, 0, -7}, 1), 1.0},
      {"barrel under a bridge", barrel_at({0, 2.56, -7}, 1), 1.0},
      {"ramp ahead", ramp({0, 0, -5}, {0, 2, -9}, 2, 0.2), (5.1 - 2) / 10},
      {"turned a quarter", barrel_at({0, 0, -7}, 1), (7 - 0.38 - 1) / 10, PI / 2},
      {"turned an eighth", barrel_at({0, 0, -7}, 1), (7 - 1.38 * std::sqrt(2.0)) / 10, PI / 4},
      {"over a barrel", barrel_at({0, 0, -7}, 1), 1.0, 0.0, 3.0},
      {"up under a barrel", barrel_at({0, 5, -7}, 1), (5 - 2.55) / 4, 0.0, 4.0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const BodyId id = world.add(c.body);
    const Vec3 end = ahead + UP * c.climb;
    const double free = world.sweep_box(size, c.yaw, start, end, WALK_MASK);
    EXPECT_NEAR(free, c.free, 1e-6);
    EXPECT_EQ(world.box_overlaps(size, c.yaw, start, WALK_MASK), c.free == 0.0);
    EXPECT_EQ(world.sweep_box(size, c.yaw, start, end, WALK_MASK, {&id, 1}), 1.0);
    world.remove(id);
  }
}

}  // namespace
}  // namespace zrv
