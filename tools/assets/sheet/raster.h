// Triangles to pixels, and where the sun reaches.
#pragma once

#include <array>
#include <functional>
#include <glm/mat4x4.hpp>
#include <glm/vec4.hpp>
#include <vector>

#include "assets/lib/mesh.h"

namespace zrv::assets {

// In pixels; z is the depth, w one over the distance.
using Corners = std::array<glm::vec4, 3>;

struct Fragment {
  int x, y;
  float depth;
  glm::vec3 share;  // of the three corners
};

Corners on_screen(const Mesh& mesh, std::size_t triangle, const glm::mat4& view, int width, int height);
// Below zero for triangles that show their outside.
float winding(const Corners& corners);
// Calls `paint` for every pixel whose middle lies in the triangle.
void cover(const Corners& corners, int width, int height, const std::function<void(const Fragment&)>& paint);

class Sunlight {
 public:
  static const glm::vec3 DIRECTION;  // towards the sun

  explicit Sunlight(glm::vec3 target);
  void add(const Mesh& mesh);
  float at(glm::vec3 place) const;  // 0 in the shade of what was added, 1 in the sun

 private:
  glm::mat4 view_;
  std::vector<float> nearest_;
};

}  // namespace zrv::assets
