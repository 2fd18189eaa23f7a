#include "sim/collide/ray.h"

#include <gtest/gtest.h>

#include "base/random.h"
#include "sim/collide/world.h"
#include "tests/sim/collide/block_scene.h"

namespace zrv {
namespace {

Body standing(const Shape& shape, const Vec3& centre, double yaw = 0.0) {
  Body body;
  body.shape = shape;
  body.centre = centre;
  body.axes = yaw_axes(yaw);
  return body;
}

TEST(Ray, MeetsEveryShapeWhereItsSurfaceIs) {
  const Shape cube = box_shape({2, 2, 2});
  const Shape person = capsule_shape(0.35, 1.8);
  const Shape barrel = cylinder_shape(0.5, 1.0);
  const double s = std::sqrt(0.5);
  const struct {
    const char* name;
    Body body;
    Vec3 from, to;
    double distance;  // below 0: no hit
    Vec3 normal;
  } cases[] = {
      {"box from the side", standing(cube, {5, 0, 0}), {0, 0.5, 0.5}, {10, 0.5, 0.5}, 4, {-1, 0, 0}},
      {"box from above", standing(cube, {5, 0, 0}), {5, 3, 0}, {5, 0, 0}, 2, {0, 1, 0}},
      {"box ends beyond the ray", standing(cube, {5, 0, 0}), {0, 0, 0}, {3.999, 0, 0}, -1, {}},
      {"box from inside", standing(cube, {5, 0, 0}), {4.01, 0, 0}, {10, 0, 0}, -1, {}},
      {"box from 0.5 mm before it",
       standing(cube, {5, 0, 0}),
       {3.9995, 0, 0},
       {10, 0, 0},
       0.0005,
       {-1, 0, 0}},
      {"box behind the start", standing(cube, {5, 0, 0}), {6.001, 0, 0}, {10, 0, 0}, -1, {}},
      {"turned box at its edge",
       standing(cube, {5, 0, 0}, PI / 4),
       {0, 0, 0.1},
       {10, 0, 0.1},
       5.1 - std::sqrt(2.0),
       {-s, 0, s}},
      {"ramp from above", ramp({0, 0, 0}, {4, 4, 0}, 2, 0.2), {1, 3, 0}, {1, 0, 0}, 2, {-s, s, 0}},
      {"capsule at its side", standing(person, {5, 0.9, 0}), {0, 1, 0}, {10, 1, 0}, 4.65, {-1, 0, 0}},
      {"capsule on its head", standing(person, {5, 0.9, 0}), {5, 3, 0}, {5, 0, 0}, 1.2, {0, 1, 0}},
      {"capsule on its shoulder",
       standing(person, {5, 0.9, 0}),
       {5 + 0.35 * s, 3, 0},
       {5 + 0.35 * s, 0, 0},
       1.55 - 0.35 * s,
       {s, s, 0}},
      {"past the shoulder of a capsule",
       standing(person, {5, 0.9, 0}),
       {0, 1.75, 0.2},
       {10, 1.75, 0.2},
       -1,
       {}},
      {"capsule from inside", standing(person, {5, 0.9, 0}), {5, 1.75, 0}, {9, 1.75, 0}, -1, {}},
      {"cylinder at its side",
       standing(barrel, {5, 0.5, 0}),
       {0, 0.9, 0.3},
       {10, 0.9, 0.3},
       4.6,
       {-0.8, 0, 0.6}},
      {"cylinder on its lid", standing(barrel, {5, 0.5, 0}), {5.2, 3, 0.4}, {5.2, 0, 0.4}, 2, {0, 1, 0}},
      {"past the rim of a cylinder", standing(barrel, {5, 0.5, 0}), {5.4, 3, 0.4}, {5.4, 0, 0.4}, -1, {}},
      {"cylinder from inside", standing(barrel, {5, 0.5, 0}), {5, 0.5, 0}, {9, 3, 0}, -1, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    CollisionWorld world;
    const BodyId id = world.add(c.body);
    const auto hit = world.ray(c.from, c.to, WORLD_LAYER);
    EXPECT_EQ(world.blocked(c.from, c.to, WORLD_LAYER), c.distance >= 0.0);
    ASSERT_EQ(hit.has_value(), c.distance >= 0.0);
    if (!hit) continue;
    EXPECT_EQ(hit->body, id);
    EXPECT_NEAR(hit->distance, c.distance, 1e-12);
    EXPECT_LT(glm::distance(hit->normal, c.normal), 1e-12);
    EXPECT_LT(glm::distance(hit->point, c.from + glm::normalize(c.to - c.from) * c.distance), 1e-12);
  }
}

// Wall pieces whose ends are no round numbers in binary, shot at exactly along and across the joints.
TEST(Ray, FindsNoWayThroughJoints) {
  CollisionWorld world;
  std::vector<double> joints{-3.0};
  for (int i = 1; i < 40; ++i) joints.push_back(joints.back() + 0.1 + 0.0371 * (i % 7));
  for (std::size_t i = 1; i < joints.size(); ++i) {
    const double from = joints[i - 1], to = joints[i];
    world.add(standing(box_shape({to - from, 3, 0.35}), {(from + to) * 0.5, 1.5, 0}));
  }
  for (std::size_t i = 1; i + 1 < joints.size(); ++i) {
    const Vec3 joint{joints[i], 1.0, 0.175};
    for (const double aside : {0.0, 1e-17, -1e-17, 1e-14, -1e-14, 0.3, -0.3, 4.0, -4.0})
      for (const double up : {0.0, 0.25}) {
        const Vec3 way{aside, up, -2.0};
        EXPECT_TRUE(world.blocked(joint - way, joint + way, WORLD_LAYER)) << i << " " << aside;
      }
  }
}

TEST(Ray, FindsInTheTreeWhatALookAtEveryBodyFinds) {
  const CollisionWorld world = block_world();
  const std::vector<Body> bodies = block_bodies();
  Random random(11);
  const auto between = [&](double low, double high) { return random.real(low, high); };
  int hits = 0;
  for (int i = 0; i < 4000; ++i) {
    const Vec3 from{between(-50, 50), between(-1, 8), between(-36, 36)};
    Vec3 to = from + Vec3{between(-40, 40), between(-4, 4), between(-40, 40)};
    if (i % 4 == 0) to.x = from.x;
    if (i % 4 == 1) to.y = from.y;
    RayEntry first;
    BodyId nearest = BodyId::none;
    for (std::size_t id = 0; id < bodies.size(); ++id) {
      const RayEntry entry = ray_entry(bodies[id], from, to - from);
      if (entry.at > 1.0 || entry.at >= first.at) continue;
      first = entry;
      nearest = BodyId(id);
    }
    const auto hit = world.ray(from, to, SHOT_MASK);
    ASSERT_EQ(hit.has_value(), nearest != BodyId::none) << i;
    ASSERT_EQ(world.blocked(from, to, SHOT_MASK), nearest != BodyId::none) << i;
    if (hit) {
      ASSERT_EQ(hit->body, nearest) << i;
      ++hits;
    }
  }
  EXPECT_GT(hits, 1000);
}

}  // namespace
}  // namespace zrv
