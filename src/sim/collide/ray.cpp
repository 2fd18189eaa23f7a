#include "sim/collide/ray.h"

#include <algorithm>
#include <limits>

namespace zrv {
namespace {

constexpr double INF = std::numeric_limits<double>::infinity();
// Two boxes that share a face may be a last bit apart. What leaves one of them a little late enters the next
// one in time, so no line slips through the joint.
constexpr double JOINT = 1e-9;

struct Span {
  double in = -INF, out = INF;
};

// While q + d * t is between -half and half.
Span slab(double q, double d, double half) {
  if (d == 0.0) return std::abs(q) > half + JOINT ? Span{INF, -INF} : Span{};
  const double side = d > 0.0 ? 1.0 : -1.0;
  return {(-side * half - q) / d, (side * (half + JOINT) - q) / d};
}

RayEntry first_of(const Span* spans, int count) {
  RayEntry entry{spans[0].in, 0};
  double out = spans[0].out;
  for (int i = 1; i < count; ++i) {
    if (spans[i].in > entry.at) entry = {spans[i].in, i};
    out = std::min(out, spans[i].out);
  }
  return entry.at >= 0.0 && entry.at <= out ? entry : RayEntry{};
}

RayEntry box_entry(const Body& body, const Vec3& from, const Vec3& way) {
  const Vec3 q = from - body.centre;
  const Vec3& half = body.shape.half;
  const Axes& axes = body.axes;
  const Span spans[3] = {slab(glm::dot(q, axes.x), glm::dot(way, axes.x), half.x),
                         slab(glm::dot(q, axes.y), glm::dot(way, axes.y), half.y),
                         slab(glm::dot(q, axes.z), glm::dot(way, axes.z), half.z)};
  return first_of(spans, 3);
}

// While |q + d * t| <= radius, from a = d.d, b = q.d, c = q.q - radius^2.
Span round_span(double a, double b, double c) {
  if (a == 0.0) return c > 0.0 ? Span{INF, -INF} : Span{};
  const double root = b * b - a * c;
  if (root < 0.0) return {INF, -INF};
  return {(-b - std::sqrt(root)) / a, (-b + std::sqrt(root)) / a};
}

Span side_span(const Vec3& q, const Vec3& way, double radius) {
  return round_span(way.x * way.x + way.z * way.z, q.x * way.x + q.z * way.z,
                    q.x * q.x + q.z * q.z - radius * radius);
}

RayEntry cylinder_entry(const Body& body, const Vec3& from, const Vec3& way) {
  const Vec3 q = from - body.centre;
  const Span spans[2] = {side_span(q, way, body.shape.half.x), slab(q.y, way.y, body.shape.half.y)};
  return first_of(spans, 2);
}

// The line enters the endless cylinder around the capsule first. There it is at the straight part or, above
// and below that, can only go on into the ball of that end.
RayEntry capsule_entry(const Body& body, const Vec3& from, const Vec3& way) {
  const Vec3 q = from - body.centre;
  const double radius = body.shape.half.x, half = body.shape.half.y;
  const Span side = side_span(q, way, radius);
  if (side.in > side.out || side.out < 0.0) return {};
  const double height = q.y + way.y * std::max(0.0, side.in);
  if (std::abs(height) <= half) return side.in >= 0.0 ? RayEntry{side.in, 0} : RayEntry{};
  const Vec3 p = q - UP * std::copysign(half, height);
  const Span ball = round_span(glm::dot(way, way), glm::dot(p, way), glm::dot(p, p) - radius * radius);
  return ball.in >= 0.0 && ball.in <= ball.out ? RayEntry{ball.in, 1} : RayEntry{};
}

}  // namespace

RayEntry ray_entry(const Body& body, const Vec3& from, const Vec3& way) {
  switch (body.shape.kind) {
    case ShapeKind::box:
      return box_entry(body, from, way);
    case ShapeKind::cylinder:
      return cylinder_entry(body, from, way);
    case ShapeKind::capsule:
      return capsule_entry(body, from, way);
  }
  return {};
}

Vec3 ray_normal(const Body& body, const Vec3& from, const Vec3& way, const RayEntry& entry) {
  if (body.shape.kind == ShapeKind::box) {
    const Vec3& axis = entry.face == 0 ? body.axes.x : entry.face == 1 ? body.axes.y : body.axes.z;
    return glm::dot(way, axis) > 0.0 ? -axis : axis;
  }
  if (body.shape.kind == ShapeKind::cylinder && entry.face == 1) return way.y > 0.0 ? -UP : UP;
  Vec3 out = from + way * entry.at - body.centre;
  out.y = body.shape.kind == ShapeKind::cylinder
              ? 0.0
              : out.y - std::clamp(out.y, -body.shape.half.y, body.shape.half.y);
  return glm::normalize(out);
}

}  // namespace zrv
