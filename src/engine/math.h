// Single-precision maths for everything that is drawn or animated. The rules count in the doubles of
// base/math.h; convert at the border with Vec3f(v).
// Axes: x right, y up, z towards the viewer. Angles in radians, fields of view in degrees.
#pragma once

#include <cmath>

#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat3x3.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace zrv {

using Vec2i = glm::ivec2;
using Vec2f = glm::vec2;
using Vec3f = glm::vec3;
using Vec4f = glm::vec4;
using Mat3 = glm::mat3;
using Mat4 = glm::mat4;
using Quat = glm::quat;  // (w, x, y, z)

inline const Quat NO_ROTATION{1.0f, 0.0f, 0.0f, 0.0f};

// How much of the way to a moving goal a frame makes up for. Looks the same at every frame rate: at =
// glm::mix(at, target, eased(25.0f, seconds));
inline float eased(float rate, double seconds) {
  return 1.0f - std::exp(-rate * static_cast<float>(seconds));
}

// An axis-aligned box; empty until something is added.
struct Box3 {
  Vec3f low{1e30f};
  Vec3f high{-1e30f};

  bool empty() const { return low.x > high.x; }
  Vec3f centre() const { return (low + high) * 0.5f; }
  Vec3f size() const { return empty() ? Vec3f(0.0f) : high - low; }
  void add(const Vec3f& point) {
    low = glm::min(low, point);
    high = glm::max(high, point);
  }
  void add(const Box3& other) {
    low = glm::min(low, other.low);
    high = glm::max(high, other.high);
  }
};

}  // namespace zrv
