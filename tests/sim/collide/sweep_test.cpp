#include "sim/collide/sweep.h"

#include <gtest/gtest.h>

#include "base/random.h"

namespace zrv {
namespace {

Vec3 corner(const Body& box, int number) {
  const Vec3& half = box.shape.half;
  return box.centre + box.axes.x * (number & 1 ? half.x : -half.x) +
         box.axes.y * (number & 2 ? half.y : -half.y) + box.axes.z * (number & 4 ? half.z : -half.z);
}

bool an_edge_enters(const Body& box, const Body& other) {
  for (int a = 0; a < 8; ++a)
    for (const int step : {1, 2, 4}) {
      if ((a & step) != 0) continue;
      const Vec3 from = corner(box, a) - other.centre, way = corner(box, a + step) - corner(box, a);
      double in = 0.0, out = 1.0;
      const Vec3* axes[] = {&other.axes.x, &other.axes.y, &other.axes.z};
      for (int i = 0; i < 3; ++i) {
        const double q = glm::dot(from, *axes[i]), d = glm::dot(way, *axes[i]), half = other.shape.half[i];
        const double one = (-half - q) / d, two = (half - q) / d;
        in = std::max(in, std::min(one, two));
        out = std::min(out, std::max(one, two));
      }
      if (in < out) return true;
    }
  return false;
}

// Two boxes overlap when an edge of one of them is somewhere inside the other.
TEST(Sweep, StopsWhereBoxesOfAnyPitchBeginToOverlap) {
  Random random(3);
  const auto point = [&](double size) {
    return Vec3{random.real(-size, size), random.real(-size, size), random.real(-size, size)};
  };
  int stopped = 0;
  for (int i = 0; i < 5000; ++i) {
    const Body other = slab(point(2), point(2), random.real(0.1, 3), random.real(0.1, 1));
    Body box;
    box.shape = box_shape({random.real(0.5, 2), random.real(0.5, 2), random.real(0.5, 2)});
    box.axes = yaw_axes(random.real(-PI, PI));
    box.centre = point(4);
    const Vec3 way = -box.centre + point(1);
    const double free = box_sweep(box, way, other);
    const auto overlaps_at = [&](double part) {
      Body moved = box;
      moved.centre += way * part;
      return an_edge_enters(moved, other) || an_edge_enters(other, moved);
    };
    ASSERT_EQ(free == 0.0, overlaps_at(0.0)) << i;
    if (free == 0.0) continue;
    for (int k = 0; k < 10; ++k) ASSERT_FALSE(overlaps_at((std::min(free, 1.0) - 1e-6) * k / 9)) << i;
    if (free >= 1.0) continue;
    ASSERT_TRUE(overlaps_at(free + 1e-6)) << i;
    ++stopped;
  }
  EXPECT_GT(stopped, 1000);
}

}  // namespace
}  // namespace zrv
