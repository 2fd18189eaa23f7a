// What walls hide from the eye: a coarse picture of how far one sees in each direction.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/transform.h"

namespace zrv {

class HiddenPlaces {
 public:
  // Each wall is a cube of one metre, put where it stands. What reaches into one counts as seen.
  HiddenPlaces(const Mat4& to_screen, const Vec3f& eye, std::span<const Transform> walls);

  // Whether walls hide the whole box. Never says yes when anything of it is seen.
  bool hides(const Box3& box) const;

 private:
  static constexpr int WIDTH = 160, HEIGHT = 96, TILE = 8;

  void add_side(const std::array<Vec4f, 4>& corners);
  bool is_covered(int x, int y, int x_end, int y_end, float nearness) const;

  Mat4 to_screen_;
  // 1 / depth of the wall that is farthest away there; 0 where there is a gap.
  std::vector<float> nearness_;
  std::array<float, (WIDTH / TILE) * (HEIGHT / TILE)> least_{};  // in each tile
};

}  // namespace zrv
