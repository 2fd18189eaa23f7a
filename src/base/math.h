// Vectors and the few numeric helpers that rules, map and presentation share.
// World axes: x right, y up, z towards the viewer; metres and radians in doubles.
#pragma once

#include <cmath>
#include <numbers>

#include <glm/geometric.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace zrv {

using Vec2 = glm::dvec2;
using Vec3 = glm::dvec3;

inline constexpr double PI = std::numbers::pi;
inline constexpr double TAU = 2.0 * std::numbers::pi;
inline constexpr Vec3 UP{0.0, 1.0, 0.0};

// Halves go away from zero; "+ 0.0" turns -0 into 0, which would be written as "-0".
inline double snap_milli(double v) {
  return std::round(v * 1000.0) / 1000.0 + 0.0;
}
inline Vec3 snap_milli(const Vec3& v) {
  return {snap_milli(v.x), snap_milli(v.y), snap_milli(v.z)};
}

// Steps of 0.01, for what is only looked at.
inline double snap_centi(double v) {
  return std::round(v * 100.0) / 100.0 + 0.0;
}
inline Vec3 snap_centi(const Vec3& v) {
  return {snap_centi(v.x), snap_centi(v.y), snap_centi(v.z)};
}

// The same angle in [-pi, pi].
inline double wrap_angle(double a) {
  return std::remainder(a, TAU);
}

inline double move_toward(double from, double to, double step) {
  return std::abs(to - from) <= step ? to : from + std::copysign(step, to - from);
}

inline bool finite(const Vec3& v) {
  return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

// On the ground plan.
inline double flat_distance(const Vec3& a, const Vec3& b) {
  return std::hypot(a.x - b.x, a.z - b.z);
}

// Yaw 0 looks along -z and grows to the left; pitch grows upwards.
inline Vec3 forward(double yaw) {
  return {-std::sin(yaw), 0.0, -std::cos(yaw)};
}
inline Vec3 aim_direction(double yaw, double pitch) {
  const double flat = std::cos(pitch);
  return {-std::sin(yaw) * flat, std::sin(pitch), -std::cos(yaw) * flat};
}

// The vector turned about the upright axis, as a body that looks along `yaw` would carry it.
inline Vec3 turned(const Vec3& v, double yaw) {
  const double c = std::cos(yaw), s = std::sin(yaw);
  return {c * v.x + s * v.z, v.y, c * v.z - s * v.x};
}

inline Vec3 limited(const Vec3& v, double length) {
  const double now = glm::length(v);
  return now > length ? v * (length / now) : v;
}

}  // namespace zrv
