#include "engine/scene/camera.h"

#include <cmath>
#include <numbers>

#include "engine/scene/stage.h"

namespace zrv {

void Camera::make_current() {
  if (auto* stage = above<Stage>()) stage->camera_ = this;
}

Mat4 Camera::projection() const {
  const float cot = 1.0f / std::tan(fov * std::numbers::pi_v<float> / 360.0f);
  Mat4 m(0.0f);
  m[0][0] = cot / aspect;
  m[1][1] = cot;
  m[2] = Vec4f(0.0f, 0.0f, (far + near) / (near - far), -1.0f);
  m[3][2] = 2.0f * far * near / (near - far);
  return m;
}

float Camera::zoom() const {
  constexpr float USUAL = 0.7673f;  // half the height of a picture that is a metre away, at 75 degrees
  return USUAL / std::tan(fov * std::numbers::pi_v<float> / 360.0f);
}

bool Camera::sees(const Vec3f& point) const {
  const Vec4f p = projection() * view() * Vec4f(point, 1.0f);
  return p.w > 0.0f && std::abs(p.x) <= p.w && std::abs(p.y) <= p.w && std::abs(p.z) <= p.w;
}

std::optional<Vec2f> Camera::project(const Vec3f& point) const {
  const Vec4f p = projection() * view() * Vec4f(point, 1.0f);
  if (p.w <= near * 0.5f) return std::nullopt;
  return Vec2f(0.5f + 0.5f * p.x / p.w, 0.5f - 0.5f * p.y / p.w);
}

}  // namespace zrv
