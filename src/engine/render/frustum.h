// What a camera or a lamp's map can see.
#pragma once

#include <array>

#include "engine/math.h"

namespace zrv {

class Frustum {
 public:
  explicit Frustum(const Mat4& view_projection) {
    const Mat4 m = glm::transpose(view_projection);
    for (int i = 0; i < 3; ++i) {
      planes_[static_cast<std::size_t>(2 * i)] = m[3] + m[i];
      planes_[static_cast<std::size_t>(2 * i + 1)] = m[3] - m[i];
    }
  }

  // May say yes for a box that lies just outside a corner.
  bool sees(const Box3& box) const {
    for (const Vec4f& p : planes_) {
      const Vec3f corner(p.x > 0 ? box.high.x : box.low.x, p.y > 0 ? box.high.y : box.low.y,
                         p.z > 0 ? box.high.z : box.low.z);
      if (glm::dot(Vec3f(p), corner) + p.w < 0.0f) return false;
    }
    return true;
  }

 private:
  std::array<Vec4f, 6> planes_;
};

}  // namespace zrv
