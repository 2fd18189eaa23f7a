#include "assets/lib/field.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>

namespace zrv::assets {
namespace {

float smooth_min(float a, float b, float soft) {
  if (soft <= 0) return std::min(a, b);
  const float h = std::max(soft - std::abs(a - b), 0.0f) / soft;
  return std::min(a, b) - h * h * soft / 4;
}

float smooth_max(float a, float b, float soft) {
  return -smooth_min(-a, -b, soft);
}

// Slopes of a smooth curve through the rings that never swings past one of them.
std::vector<Ring> slopes(const std::vector<Ring>& rings) {
  std::vector<Ring> out(rings.size());
  const auto step = [&](std::size_t i, float Ring::* v) {
    return (rings[i + 1].*v - rings[i].*v) / std::max(rings[i + 1].at - rings[i].at, 1e-6f);
  };
  for (float Ring::* v : {&Ring::side, &Ring::front, &Ring::back, &Ring::shift})
    for (std::size_t i = 0; i < rings.size(); ++i) {
      const float before = step(i > 0 ? i - 1 : 0, v), after = step(std::min(i, rings.size() - 2), v);
      const float limit = 3 * std::min(std::abs(before), std::abs(after));
      out[i].*v = before * after <= 0 ? 0 : std::clamp((before + after) / 2, -limit, limit);
    }
  return out;
}

Ring mixed(const std::vector<Ring>& rings, const std::vector<Ring>& tangents, float at) {
  std::size_t i = 0;
  while (i + 2 < rings.size() && at > rings[i + 1].at) ++i;
  const Ring &a = rings[i], &b = rings[i + 1], &ta = tangents[i], &tb = tangents[i + 1];
  const float gap = std::max(b.at - a.at, 1e-6f), t = std::clamp((at - a.at) / gap, 0.0f, 1.0f), t2 = t * t,
              t3 = t2 * t;
  const float from = 2 * t3 - 3 * t2 + 1, to = 1 - from, out = (t3 - 2 * t2 + t) * gap, in = (t3 - t2) * gap;
  const auto curve = [&](float Ring::* v) { return from * a.*v + out * ta.*v + to * b.*v + in * tb.*v; };
  return {at, curve(&Ring::side), curve(&Ring::front), curve(&Ring::back), curve(&Ring::shift)};
}

// Distance to |x/a|^n + |y/b|^n = 1, right near the line.
float outline(float x, float y, float a, float b, float n) {
  const float u = std::abs(x) / a, v = std::abs(y) / b, most = std::max(u, v);
  if (most < 1e-4f) return -std::min(a, b);
  const float q = std::min(u, v) / most, p = n == 2 ? q * q : std::pow(q, n);
  const float wide = n == 2 ? std::sqrt(1 + p) : std::pow(1 + p, 1 / n), k = wide / (1 + p);
  // The slope of the left side, for the larger and the smaller of the two.
  const float large = k / (u > v ? a : b), small = (q > 1e-6f ? p / q * k : 0.0f) / (u > v ? b : a);
  return (most * wide - 1) / std::max(std::sqrt(large * large + small * small), 1e-4f);
}

}  // namespace

Field ellipsoid(glm::vec3 middle, glm::vec3 radii) {
  return [=](glm::vec3 p) {
    const glm::vec3 q = (p - middle) / radii;
    const float k = glm::length(q);
    const float slope = glm::length(q / radii);
    return slope < 1e-5f ? -std::min({radii.x, radii.y, radii.z}) : k * (k - 1) / slope;
  };
}

Field capsule(glm::vec3 a, glm::vec3 b, float radius_a, float radius_b) {
  return [=](glm::vec3 p) {
    const glm::vec3 along = b - a;
    const float t = std::clamp(glm::dot(p - a, along) / std::max(glm::dot(along, along), 1e-12f), 0.0f, 1.0f);
    return glm::length(p - a - along * t) - std::lerp(radius_a, radius_b, t);
  };
}

Field rounded_box(glm::vec3 middle, glm::vec3 half, float round) {
  return [=](glm::vec3 p) {
    const glm::vec3 q = glm::abs(p - middle) - half + round;
    return glm::length(glm::max(q, 0.0f)) + std::min(std::max({q.x, q.y, q.z}), 0.0f) - round;
  };
}

Field half_space(glm::vec3 normal, float offset) {
  return [=](glm::vec3 p) { return glm::dot(p, normal) - offset; };
}

Field moved(Field field, const glm::mat4& by) {
  return [field = std::move(field), back = glm::inverse(by)](glm::vec3 p) {
    return field(glm::vec3(back * glm::vec4(p, 1)));
  };
}

Field mirrored(Field field) {
  return [field = std::move(field)](glm::vec3 p) { return field({std::abs(p.x), p.y, p.z}); };
}

Field joined(std::vector<Field> fields, float soft) {
  return [fields = std::move(fields), soft](glm::vec3 p) {
    float d = fields.front()(p);
    for (std::size_t i = 1; i < fields.size(); ++i) d = smooth_min(d, fields[i](p), soft);
    return d;
  };
}

Field cut(Field field, Field tool, float soft) {
  return [field = std::move(field), tool = std::move(tool), soft](glm::vec3 p) {
    return smooth_max(field(p), -tool(p), soft);
  };
}

Field common(Field a, Field b, float soft) {
  return [a = std::move(a), b = std::move(b), soft](glm::vec3 p) { return smooth_max(a(p), b(p), soft); };
}

Field grown(Field field, float by) {
  return [field = std::move(field), by](glm::vec3 p) { return field(p) - by; };
}

Field limb(const Axis& axis, std::vector<Ring> rings, float square) {
  const glm::vec3 side = glm::cross(axis.along, axis.front);
  std::vector<Ring> tangents = slopes(rings);
  return [=, rings = std::move(rings), tangents = std::move(tangents)](glm::vec3 p) {
    const glm::vec3 q = p - axis.origin;
    const float t = glm::dot(q, axis.along), low = rings.front().at, high = rings.back().at;
    const Ring ring = mixed(rings, tangents, std::clamp(t, low, high));
    const float x = glm::dot(q, side) - ring.shift, z = glm::dot(q, axis.front);
    const float middle = (ring.front - ring.back) / 2, depth = (ring.front + ring.back) / 2;
    const float around = outline(x, z - middle, std::max(ring.side, 1e-3f), std::max(depth, 1e-3f), square);
    return std::max({around, low - t, t - high});
  };
}

glm::vec3 slope(const Field& field, glm::vec3 at, float step) {
  const glm::vec3 x(step, 0, 0), y(0, step, 0), z(0, 0, step);
  const glm::vec3 g(field(at + x) - field(at - x), field(at + y) - field(at - y),
                    field(at + z) - field(at - z));
  const float size = glm::length(g);
  return size > 1e-9f ? g / size : glm::vec3(0, 1, 0);
}

}  // namespace zrv::assets
