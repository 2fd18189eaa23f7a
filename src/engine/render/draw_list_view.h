// What a camera sees of a stage in one frame; for the sources of DrawList.
#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/render/draw_list.h"
#include "engine/render/hidden_places.h"

namespace zrv {

struct DrawList::View {
  const Camera& camera;
  Transform eye;
  Frustum frustum;
  HiddenPlaces hidden;
  const RenderQuality& quality;
  std::vector<ShadowCasters> casters;  // for each shadow map that is drawn
  float pixels;                        // that a metre covers at a distance of one metre
  Mat4 to_screen;
  const View* in_ground = nullptr;  // what the eye sees of the world in wet ground; null in that view itself

  float depth_of(const Vec3f& point) const { return glm::dot(point - eye.origin, -eye.basis[2]); }
  // Where a box is in the picture; only x and y count.
  Box3 place_of(const Box3& box) const;
  // Where a text that faces the camera is, in parts of the picture's height.
  std::optional<Rect> place_of_text(const Transform& at, const Box3& box) const;
  bool throws_shadow(const Box3& box) const {
    return std::ranges::any_of(casters, [&](const ShadowCasters& map) { return map.sees(box); });
  }
  // How much of a node is still seen at its distance.
  float alpha_of(const Visual& node, const Vec3f& middle) const {
    const float alpha = 1.0f - node.transparency;
    if (node.draw_distance <= 0.0f) return alpha;
    const float left = node.draw_distance - glm::distance(middle, eye.origin);
    if (left <= 0.0f) return 0.0f;
    return node.draw_margin > 0.0f ? alpha * std::min(1.0f, left / node.draw_margin) : alpha;
  }
  // The transform, turned so that +z meets the camera; it keeps its size.
  Transform faced(const Transform& at, Material::Facing facing, float roll) const;
};

}  // namespace zrv
