#include "client/people/worn_pieces.h"

#include <gtest/gtest.h>

#include "engine/scene/shapes.h"

namespace zrv {
namespace {

// The corners of what is below lie anywhere; the cloth's edge is a line all the same.
TEST(LayerOver, IsCutAlongItsEdge) {
  const Surface layer = layer_over(sphere_mesh(1.0f, 2.0f, 9, 7)->surfaces[0],
                                   [](const Vec3f& at) { return std::min(0.1f, 0.35f - at.y); });
  float highest = -1.0f;
  int at_edge = 0;
  for (const Vertex& v : layer.vertices) {
    highest = std::max(highest, v.position.y);
    at_edge += v.position.y > 0.33f ? 1 : 0;
  }
  EXPECT_NEAR(highest, 0.35f, 0.01f);
  EXPECT_GT(at_edge, 12);
}

}  // namespace
}  // namespace zrv
