// Where the sun's two shadow maps look: a near one in detail and one for the rest, side by side in one
// picture.
#pragma once

#include <algorithm>
#include <array>

#include "engine/render/frustum.h"
#include "engine/scene/camera.h"

namespace zrv {

struct SunShadow {
  static constexpr int SIZE = 1024;  // of each map
  // Where the near map ends, in metres from the eye.
  static float split(float distance) { return std::min(9.0f, distance * 0.5f); }

  std::array<Mat4, 2> matrices{};  // from the world to clip space of each map
  std::array<float, 2> texels{};   // metres
  // The far map is drawn anew in every third frame, or when the view has moved on too much.
  bool draws_far = true;
  int far_age = 0;
  Transform far_eye;
};

// `to_sun` is a unit vector. The maps move in whole texels, so that edges don't crawl when the camera moves.
// `last` is the stage's placement of the frame before; null for its first.
SunShadow place_sun_shadow(const Camera& camera, const Vec3f& to_sun, float distance,
                           const SunShadow* last = nullptr);

// What has to be drawn into one of the maps: whatever throws its shadow into the part of the view that the
// map is for.
class ShadowCasters {
 public:
  ShadowCasters(const SunShadow& shadow, std::size_t map, const Camera& camera, const Vec3f& to_sun,
                float distance);
  bool sees(const Box3& box) const { return map_.sees(box) && lit_.meets(box, path_, slack_); }

 private:
  Frustum map_;
  Frustum lit_;
  Vec3f path_;
  float slack_;
};

}  // namespace zrv
