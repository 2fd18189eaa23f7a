// Place, turn and size of a thing against its parent: three axes (the columns of `basis`) and an origin.
#pragma once

#include "engine/math.h"

namespace zrv {

struct Transform {
  Mat3 basis{1.0f};
  Vec3f origin{0.0f};

  Transform() = default;
  Transform(const Mat3& axes, const Vec3f& at) : basis(axes), origin(at) {}
  explicit Transform(const Vec3f& at) : origin(at) {}
  Transform(const Vec3f& at, const Quat& turn, const Vec3f& size = Vec3f(1.0f));
  explicit Transform(const Mat4& m) : basis(m), origin(m[3]) {}

  // At `eye`, with -z pointing at `target`. Stays level when both lie on a line with `up`.
  static Transform looking(const Vec3f& eye, const Vec3f& target, const Vec3f& up = {0.0f, 1.0f, 0.0f});

  // Puts a body that is 1 m long, along y and around its middle, between two points; so many times as wide.
  static Transform between(const Vec3f& from, const Vec3f& to, float width = 1.0f);

  Vec3f point(const Vec3f& p) const { return basis * p + origin; }
  Vec3f direction(const Vec3f& d) const { return basis * d; }
  Box3 box(const Box3& b) const;
  // The lengths of the three axes; the first is negative in a mirrored basis.
  Vec3f scale() const;
  Quat rotation() const;
  // An axis of length zero (a bone hidden by its scale) gives an inverse without that axis, never infinity.
  Transform inverse() const;
  Mat4 matrix() const {
    return {Vec4f(basis[0], 0), Vec4f(basis[1], 0), Vec4f(basis[2], 0), Vec4f(origin, 1)};
  }

  friend Transform operator*(const Transform& a, const Transform& b) {
    return {a.basis * b.basis, a.point(b.origin)};
  }
};

// Turns about the axes: yaw to the left about y, then pitch upwards about x, then roll about z.
Mat3 turn(float yaw, float pitch = 0.0f, float roll = 0.0f);

}  // namespace zrv
