/*
 * Builds, applies and takes apart transforms made of a 3×3 basis and an origin. The columns of the
 * basis are the turned axes, each as long as its scale, which is how scale and rotation read them
 * back.
 */
#include "engine/transform.h"

#include <algorithm>
#include <cmath>

#include <glm/matrix.hpp>

namespace zrv {
namespace {

Mat3 scaled(const Mat3& m, const Vec3f& size) {
  return {m[0] * size.x, m[1] * size.y, m[2] * size.z};
}

}  // namespace

Transform::Transform(const Vec3f& at, const Quat& turned, const Vec3f& size)
    : basis(scaled(glm::mat3_cast(turned), size)), origin(at) {}

Transform Transform::looking(const Vec3f& eye, const Vec3f& target, const Vec3f& up) {
  const Vec3f to = target - eye;
  const float length = glm::length(to);
  if (length < 1e-6f) return Transform(eye);
  const Vec3f back = -to / length;
  Vec3f right = glm::cross(up, back);
  // `up` lies along the view, so z stands in. The sign keeps right at +x whether one looks
  // straight up or down.
  if (glm::length(right) < 1e-5f) right = glm::cross(Vec3f(0, 0, back.y > 0 ? -1 : 1), back);
  right = glm::normalize(right);
  return {Mat3(right, glm::cross(back, right), back), eye};
}

// Fits a shape one unit high along y and centred on the origin: its ends land on `from` and `to`.
Transform Transform::between(const Vec3f& from, const Vec3f& to, float width) {
  const float length = glm::length(to - from);
  const Mat3 axes = looking(from, to).basis;  // -z along the way
  return {Mat3(axes[0] * width, -axes[2] * length, axes[1] * width), (from + to) * 0.5f};
}

Box3 Transform::box(const Box3& b) const {
  if (b.empty()) return b;
  const Vec3f half = b.size() * 0.5f;
  const Vec3f reach = glm::abs(basis[0]) * half.x + glm::abs(basis[1]) * half.y + glm::abs(basis[2]) * half.z;
  const Vec3f middle = point(b.centre());
  return {middle - reach, middle + reach};
}

// A mirrored basis does not tell which axis was flipped, so x takes the minus; dividing by it
// leaves rotation a proper turn.
Vec3f Transform::scale() const {
  const float side = glm::determinant(basis) < 0.0f ? -1.0f : 1.0f;
  return {side * glm::length(basis[0]), glm::length(basis[1]), glm::length(basis[2])};
}

Quat Transform::rotation() const {
  const Vec3f size = scale();
  const auto axis = [&](int i) { return std::abs(size[i]) > 1e-12f ? basis[i] / size[i] : Mat3(1.0f)[i]; };
  return glm::normalize(glm::quat_cast(Mat3(axis(0), axis(1), axis(2))));
}

Transform Transform::inverse() const {
  const float volume = glm::determinant(basis);
  if (std::abs(volume) > 1e-30f) {
    const Mat3 back = glm::inverse(basis);
    return {back, back * -origin};
  }
  // A flattened basis has no inverse, so each axis is undone alone and one without length stays
  // zero: scale (2, 0, 1) gives (0.5, 0, 1).
  Mat3 back(0.0f);
  for (int i = 0; i < 3; ++i) {
    const float square = glm::dot(basis[i], basis[i]);
    if (square < 1e-24f) continue;
    for (int k = 0; k < 3; ++k) back[k][i] = basis[i][k] / square;
  }
  return {back, back * -origin};
}

// Roll acts first, then pitch, then yaw.
Mat3 turn(float yaw, float pitch, float roll) {
  const Quat q = glm::angleAxis(yaw, Vec3f(0, 1, 0)) * glm::angleAxis(pitch, Vec3f(1, 0, 0)) *
                 glm::angleAxis(roll, Vec3f(0, 0, 1));
  return glm::mat3_cast(q);
}

}  // namespace zrv
