/*
 * Finds the part of its way that a moving box can go before it meets one body. Against boxes it
 * intersects the time spans in which the shadows overlap. Against capsules it turns the motion
 * round and moves the capsule instead. Cylinders combine a time span for the heights with a
 * capsule test for the ground plan.
 */
#include "sim/collide/sweep.h"

#include <algorithm>
#include <limits>

#include "sim/collide/gap.h"

namespace zrv {
namespace {

constexpr double INF = std::numeric_limits<double>::infinity();

// Half the length of the box's shadow on a unit axis. Half sizes of 1 turned by 45 degrees reach
// about 1.41 along world x.
double reach(const Body& box, const Vec3& axis) {
  return std::abs(glm::dot(box.axes.x, axis)) * box.shape.half.x +
         std::abs(glm::dot(box.axes.y, axis)) * box.shape.half.y +
         std::abs(glm::dot(box.axes.z, axis)) * box.shape.half.z;
}

// The time in which all the spans seen so far overlap.
struct Overlap {
  double in = -INF, out = INF;

  // While |distance - speed * t| < reach.
  void narrow(double distance, double speed, double reach) {
    // No motion along this axis: the shadows overlap all the time or never, and dividing by speed
    // would fail.
    if (speed == 0.0) {
      if (std::abs(distance) >= reach) out = -INF;
      return;
    }
    // Distance 5, speed 10 and reach 1 give 0.4 to 0.6. A negative speed swaps the two, hence min
    // and max.
    const double a = (distance - reach) / speed, b = (distance + reach) / speed;
    in = std::max(in, std::min(a, b));
    out = std::min(out, std::max(a, b));
  }
  // An overlap that is empty or already over leaves the way free. One that began before the start
  // gives 0.
  double first() const { return in >= out || out <= 0.0 ? 1.0 : std::max(in, 0.0); }
};

// Two boxes overlap when their shadows do on each of these 15 lines.
double against_box(const Body& box, const Vec3& way, const Body& other) {
  const Vec3 apart = other.centre - box.centre;
  const Vec3 mine[3] = {box.axes.x, box.axes.y, box.axes.z};
  const Vec3 theirs[3] = {other.axes.x, other.axes.y, other.axes.z};
  Overlap overlap;
  const auto look_along = [&](const Vec3& axis) {
    overlap.narrow(glm::dot(apart, axis), glm::dot(way, axis), reach(box, axis) + reach(other, axis) - TOUCH);
  };
  for (const Vec3& axis : mine) look_along(axis);
  for (const Vec3& axis : theirs) look_along(axis);
  for (const Vec3& a : mine)
    for (const Vec3& b : theirs) {
      const Vec3 axis = glm::cross(a, b);
      const double length = std::sqrt(glm::dot(axis, axis));
      // Nearly parallel edges give no usable direction, and dividing by their tiny length would
      // only magnify noise.
      if (length > 1e-6) look_along(axis / length);
    }
  return overlap.first();
}

double against_capsule(const Body& box, const Vec3& way, const Vec3& centre, const Capsule& capsule) {
  if (gap(box, centre, capsule).distance < -TOUCH) return 0.0;
  Contact first;
  approach(first, box, centre, -way, capsule, 0.0);
  return first.at;
}

// They meet once heights and ground plans overlap. The plan of a cylinder is that of a ball.
double against_cylinder(const Body& box, const Vec3& way, const Body& other) {
  const Vec3& size = other.shape.half;
  Overlap heights;
  heights.narrow(other.centre.y - box.centre.y, way.y, box.shape.half.y + size.y - TOUCH);
  const double start = heights.first();
  if (start >= 1.0) return 1.0;
  Body plan = box;
  // So tall that only the ground plan can decide.
  plan.shape.half.y = 1e6;
  // The inner result is a part of the remaining way: a start of 0.4 and a result of 0.5 make 0.4 +
  // 0.6 * 0.5 = 0.7.
  const double at = start + (1.0 - start) * against_capsule(plan, way * (1.0 - start),
                                                            other.centre - way * start, {size.x, 0.0});
  // If the heights part again before the plans meet, the box has passed above or below.
  return at < heights.out ? at : 1.0;
}

}  // namespace

double box_sweep(const Body& box, const Vec3& way, const Body& against) {
  const Vec3& size = against.shape.half;
  switch (against.shape.kind) {
    case ShapeKind::box:
      return against_box(box, way, against);
    case ShapeKind::capsule:
      return against_capsule(box, way, against.centre, {size.x, size.y});
    case ShapeKind::cylinder:
      return against_cylinder(box, way, against);
  }
  return 0.0;
}

}  // namespace zrv
