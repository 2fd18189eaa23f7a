/*
 * Turns full sizes into the half sizes that shapes store, and gives bodies their axes. Yaws go
 * through rounding. Slabs take their axes from their two end points, and a ramp is a slab moved
 * down along its own y.
 */
#include "sim/collide/shapes.h"

#include <cassert>

namespace zrv {
namespace {

constexpr double YAW_STEPS = 1099511627776.0;  // 2^40

// Drops y, so it suits level vectors only.
Vec3 rounded(const Vec3& v) {
  return glm::dvec3(std::round(v.x * YAW_STEPS), 0.0, std::round(v.z * YAW_STEPS)) / YAW_STEPS;
}

}  // namespace

Shape box_shape(const Vec3& size) {
  return {ShapeKind::box, size * 0.5};
}
Shape capsule_shape(double radius, double height) {
  assert(height >= 2.0 * radius);
  // Radius 0.35 and height 1.8 leave 0.9 - 0.35 = 0.55 for y.
  return {ShapeKind::capsule, {radius, height * 0.5 - radius, radius}};
}
Shape cylinder_shape(double radius, double height) {
  return {ShapeKind::cylinder, {radius, height * 0.5, radius}};
}

Axes yaw_axes(double yaw) {
  const double c = std::cos(yaw), s = std::sin(yaw);
  return {rounded({c, 0, -s}), UP, rounded({s, 0, c})};
}

Body slab(const Vec3& a, const Vec3& b, double width, double thickness) {
  const Vec3 way = b - a;
  const double length = std::sqrt(glm::dot(way, way));
  const double flat = std::sqrt(way.x * way.x + way.z * way.z);
  // A vertical way has no level direction, and the axes below divide by flat.
  assert(flat > 0.0);
  Body body;
  body.shape = box_shape({width, thickness, length});
  body.centre = (a + b) * 0.5;
  body.axes.z = way / length;
  body.axes.x = {way.z / flat, 0.0, -way.x / flat};
  body.axes.y = glm::cross(body.axes.z, body.axes.x);
  return body;
}

Body ramp(const Vec3& a, const Vec3& b, double width, double thickness) {
  Body body = slab(a, b, width, thickness);
  body.centre -= body.axes.y * (thickness * 0.5);
  return body;
}

}  // namespace zrv
