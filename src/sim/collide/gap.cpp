#include "sim/collide/gap.h"

#include <algorithm>

namespace zrv {
namespace {

double outside(double v, double half) {
  return v > half ? v - half : v < -half ? v + half : 0.0;
}

// Where on q + t * up, |t| <= half, a pitched box is nearest. The slope of the squared distance rises with t
// and is straight between the places where a coordinate passes a face, so narrowing to one such piece and
// interpolating there is exact.
double nearest_height(const Vec3& q, const Vec3& up, const Vec3& box, double half) {
  const auto slope = [&](double t) {
    return outside(q.x + t * up.x, box.x) * up.x + outside(q.y + t * up.y, box.y) * up.y +
           outside(q.z + t * up.z, box.z) * up.z;
  };
  double low = -half, high = half;
  double low_slope = slope(low), high_slope = slope(high);
  if (low_slope >= 0.0) return low;
  if (high_slope <= 0.0) return high;
  for (int axis = 0; axis < 3; ++axis) {
    if (up[axis] == 0.0) continue;
    for (const double face : {-box[axis], box[axis]}) {
      const double t = (face - q[axis]) / up[axis];
      if (t <= low || t >= high) continue;
      const double s = slope(t);
      (s < 0.0 ? low : high) = t;
      (s < 0.0 ? low_slope : high_slope) = s;
    }
  }
  return low - (high - low) * low_slope / (high_slope - low_slope);
}

Vec3 to_world(const Axes& axes, const Vec3& v) {
  return axes.x * v.x + axes.y * v.y + axes.z * v.z;
}

Gap box_gap(const Body& body, const Vec3& centre, const Capsule& capsule) {
  const Vec3 from = centre - body.centre;
  const Axes& axes = body.axes;
  const Vec3 q{glm::dot(from, axes.x), glm::dot(from, axes.y), glm::dot(from, axes.z)};
  const Vec3 up{axes.x.y, axes.y.y, axes.z.y};
  const Vec3& half = body.shape.half;
  const Vec3 grown = half + capsule.half * glm::abs(up);

  Vec3 out;
  if (up.y == 1.0) {
    out = {outside(q.x, half.x), outside(q.y, grown.y), outside(q.z, half.z)};
  } else {
    const Vec3 p = q + nearest_height(q, up, half, capsule.half) * up;
    out = {outside(p.x, half.x), outside(p.y, half.y), outside(p.z, half.z)};
  }
  const double distance = std::sqrt(glm::dot(out, out));
  // A smaller distance is rounding where the axis comes out of a face, and gives no direction.
  if (distance > TOUCH) return {distance - capsule.radius, to_world(axes, out / distance)};

  // The capsule's own axis is inside: the way out is through the nearest face.
  const Vec3 depth = grown - glm::abs(q);
  const int face = depth.x <= depth.y && depth.x <= depth.z ? 0 : depth.y <= depth.z ? 1 : 2;
  const Vec3& normal = face == 0 ? axes.x : face == 1 ? axes.y : axes.z;
  return {-depth[face] - capsule.radius, q[face] < 0.0 ? -normal : normal};
}

// Seen from the side both are upright, so height and distance from the axis are all that counts.
Gap round_gap(const Body& body, const Vec3& centre, const Capsule& capsule) {
  const bool flat_ends = body.shape.kind == ShapeKind::cylinder;
  const Vec3 from = centre - body.centre;
  const double side = std::sqrt(from.x * from.x + from.z * from.z);
  const Vec3 sideways = side > 0.0 ? Vec3{from.x / side, 0.0, from.z / side} : Vec3{1.0, 0.0, 0.0};
  const double radius = body.shape.half.x;
  const double half_height = body.shape.half.y + capsule.half;
  const double out_side = std::max(0.0, flat_ends ? side - radius : side);
  const double out_up = outside(from.y, half_height);
  const double rounding = capsule.radius + (flat_ends ? 0.0 : radius);

  const double distance = std::sqrt(out_side * out_side + out_up * out_up);
  if (distance > 0.0) return {distance - rounding, (sideways * out_side + UP * out_up) / distance};

  const double depth_side = flat_ends ? radius - side : 0.0;
  const double depth_up = half_height - std::abs(from.y);
  if (depth_side <= depth_up) return {-depth_side - rounding, sideways};
  return {-depth_up - rounding, from.y < 0.0 ? -UP : UP};
}

}  // namespace

Gap gap(const Body& body, const Vec3& centre, const Capsule& capsule) {
  return body.shape.kind == ShapeKind::box ? box_gap(body, centre, capsule)
                                           : round_gap(body, centre, capsule);
}

// Along a line the distance is convex: going on by what the closing speed allows never oversteps.
void approach(Contact& first, const Body& body, const Vec3& centre, const Vec3& way, const Capsule& capsule,
              double skin) {
  double at = 0.0;
  for (int i = 0; i < 32; ++i) {
    const Gap g = gap(body, centre + way * at, capsule);
    const double closing = -glm::dot(way, g.normal);
    if (closing <= 1e-9) return;
    const double left = g.distance - skin;
    if (left <= 1e-7) {
      first = {at, g.normal, &body};
      return;
    }
    at += left / closing;
    if (at >= first.at) return;
  }
}

}  // namespace zrv
