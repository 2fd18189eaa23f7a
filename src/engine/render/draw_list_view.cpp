#include "engine/render/draw_list_view.h"

namespace zrv {
namespace {

Vec3f unit_or(const Vec3f& v, const Vec3f& otherwise) {
  const float length = glm::length(v);
  return length > 1e-5f ? v / length : otherwise;
}

}  // namespace

Box3 DrawList::View::place_of(const Box3& box) const {
  Box3 place;
  for (int i = 0; i < 8; ++i) {
    const Vec3f corner(i & 1 ? box.high.x : box.low.x, i & 2 ? box.high.y : box.low.y,
                       i & 4 ? box.high.z : box.low.z);
    const Vec4f at = to_screen * Vec4f(corner, 1.0f);
    if (at.w < camera.near) return {Vec3f(-1.0f), Vec3f(1.0f)};
    place.add(Vec3f(at) / at.w);
  }
  return place;
}

std::optional<Rect> DrawList::View::place_of_text(const Transform& at, const Box3& box) const {
  const Vec3f middle = at.point(box.centre());
  const std::optional<Vec2f> centre = camera.project(middle);
  if (!centre) return std::nullopt;
  const float metre = 0.5f * camera.projection()[1][1] / depth_of(middle);
  const Vec2f size = Vec2f(box.size()) * Vec2f(at.scale()) * metre;
  return Rect{*centre * Vec2f(camera.aspect, 1.0f) - size * 0.5f, size};
}

Transform DrawList::View::faced(const Transform& at, Material::Facing facing, float roll) const {
  if (facing == Material::Facing::fixed) return at;
  Mat3 axes = eye.basis;
  if (facing == Material::Facing::camera_upright) {
    const Vec3f back = unit_or({eye.basis[2].x, 0, eye.basis[2].z}, {0, 0, 1});
    axes = Mat3(glm::cross(Vec3f(0, 1, 0), back), Vec3f(0, 1, 0), back);
  }
  if (roll != 0.0f) axes = axes * turn(0.0f, 0.0f, roll);
  const Vec3f size = glm::abs(at.scale());
  return {Mat3(axes[0] * size.x, axes[1] * size.y, axes[2] * size.z), at.origin};
}

}  // namespace zrv
