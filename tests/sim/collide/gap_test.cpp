#include "sim/collide/gap.h"

#include <gtest/gtest.h>

#include "base/random.h"

namespace zrv {
namespace {

// The same distance by halving intervals: it is convex along the capsule's axis.
double searched_distance(const Body& box, const Vec3& centre, const Capsule& capsule) {
  const auto from_point = [&](double height) {
    const Vec3 p = centre + UP * height - box.centre;
    const Vec3 q{glm::dot(p, box.axes.x), glm::dot(p, box.axes.y), glm::dot(p, box.axes.z)};
    return glm::length(glm::max(glm::abs(q) - box.shape.half, 0.0));
  };
  double low = -capsule.half, high = capsule.half;
  for (int i = 0; i < 200; ++i) {
    const double a = low + (high - low) / 3, b = high - (high - low) / 3;
    (from_point(a) > from_point(b) ? low : high) = from_point(a) > from_point(b) ? a : b;
  }
  return from_point(low) - capsule.radius;
}

TEST(Gap, IsExactToBoxesOfAnyPitch) {
  Random random(5);
  const auto between = [&](double low, double high) { return random.real(low, high); };
  const auto point = [&](double size) {
    return Vec3{between(-size, size), between(-size, size), between(-size, size)};
  };
  const Capsule capsule{0.35, 0.55};
  int apart = 0;
  for (int i = 0; i < 3000; ++i) {
    const Body box = slab(point(2), point(2), between(0.1, 3), between(0.1, 1));
    const Vec3 centre = point(3);
    const Gap g = gap(box, centre, capsule);
    const double expected = searched_distance(box, centre, capsule);
    if (expected <= -0.35 + 1e-6) {
      EXPECT_LE(g.distance, -0.35 + 1e-6);
    } else {
      ASSERT_NEAR(g.distance, expected, 1e-7) << i;
      ++apart;
    }
    // The normal leads out. From deep inside a pitched box that may be a little farther than needed.
    EXPECT_NEAR(glm::length(g.normal), 1.0, 1e-12);
    EXPECT_GT(gap(box, centre - g.normal * g.distance, capsule).distance, -1e-9) << i;
  }
  EXPECT_GT(apart, 1500);
}

TEST(Gap, ToRoundBodies) {
  Body barrel, person;
  barrel.shape = cylinder_shape(0.4, 1.0);
  person.shape = capsule_shape(0.35, 1.8);
  const double s = std::sqrt(0.5);
  const struct {
    const char* name;
    const Body& body;
    Vec3 centre;
    double distance;
    Vec3 normal;
  } cases[] = {
      {"beside a barrel", barrel, {0.6, 0.4, 0.8}, 0.25, {0.6, 0, 0.8}},
      {"on its lid", barrel, {0.2, 1.4, 0}, 0.0, {0, 1, 0}},
      {"over its rim", barrel, {1.4, 2.05, 0}, std::sqrt(2.0) - 0.35, {s, s, 0}},
      {"inside, near its side", barrel, {0.3, 0, 0}, -0.45, {1, 0, 0}},
      {"inside, near its lid", barrel, {0, 1.0, 0}, -0.4, {0, 1, 0}},
      {"beside a person", person, {0, 0.7, -1}, 0.3, {0, 0, -1}},
      {"over his shoulder", person, {1, 2.1, 0}, std::sqrt(2.0) - 0.7, {s, s, 0}},
      {"in the same place", person, {0, 0, 0}, -0.7, {1, 0, 0}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    const Gap g = gap(c.body, c.centre, {0.35, 0.55});
    EXPECT_NEAR(g.distance, c.distance, 1e-12);
    EXPECT_LT(glm::distance(g.normal, c.normal), 1e-12);
  }
}

}  // namespace
}  // namespace zrv
