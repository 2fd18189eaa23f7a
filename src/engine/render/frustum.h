// What a camera or a lamp's map can see.
#pragma once

#include <algorithm>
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
    for (Vec4f& plane : planes_) plane /= glm::length(Vec3f(plane));
  }

  // May say yes for a box that lies just outside a corner.
  bool sees(const Box3& box) const { return meets(box, Vec3f(0.0f), 0.0f); }

  // Whether the box gets into sight, or as near as `slack` to it, on a way of `path`: as a shadow does.
  bool meets(const Box3& box, const Vec3f& path, float slack) const {
    for (const Vec4f& p : planes_) {
      const Vec3f corner(p.x > 0 ? box.high.x : box.low.x, p.y > 0 ? box.high.y : box.low.y,
                         p.z > 0 ? box.high.z : box.low.z);
      if (glm::dot(Vec3f(p), corner) + std::max(glm::dot(Vec3f(p), path), 0.0f) + p.w < -slack) return false;
    }
    return true;
  }

  // Nothing beyond the plane is seen any more.
  void end_at(const Vec3f& point, const Vec3f& ahead) { planes_[5] = Vec4f(-ahead, glm::dot(ahead, point)); }

 private:
  std::array<Vec4f, 6> planes_;
};

}  // namespace zrv
