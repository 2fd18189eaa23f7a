#include "client/weapons/welded_pieces.h"

#include <algorithm>
#include <array>

#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr std::array SIDES{-1.0f, 1.0f};

Color bare(const Color& paint) {
  return mix(paint, {0.86f, 0.88f, 0.92f}, 0.3f);
}

// A convex face of a body around the origin, flat, its corners in either order.
template <std::size_t N>
void add_face(Surface& s, std::array<Vec3f, N> corners, const Color& color) {
  Vec3f normal = glm::normalize(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
  if (glm::dot(normal, corners[0]) < 0.0f) {
    std::ranges::reverse(corners);
    normal = -normal;
  }
  const auto corner = [&](std::size_t i) { return Vertex{corners[i], normal, {}, color}; };
  for (std::size_t i = 1; i + 1 < N; ++i) s.add_triangle(corner(0), corner(i), corner(i + 1));
}

}  // namespace

void weld_box(Surface& onto, const Vec3f& size, const Transform& at, const Color& paint) {
  constexpr float WIDEST = 0.003f;
  const Vec3f half = size * 0.5f;
  const float cut = std::min(WIDEST, 0.3f * std::min({half.x, half.y, half.z}));
  Surface box;
  // The corner that belongs to the face across `axis`.
  const auto corner = [&](int axis, const Vec3f& side) {
    Vec3f at_face = half - cut;
    at_face[axis] = half[axis];
    return at_face * side;
  };
  for (int a = 0; a < 3; ++a) {
    const int b = (a + 1) % 3, c = (a + 2) % 3;
    for (const float one : SIDES) {
      Vec3f side(0.0f);
      side[a] = one;
      std::array<Vec3f, 4> face;
      for (std::size_t i = 0; i < 4; ++i) {
        side[b] = i == 0 || i == 3 ? -1.0f : 1.0f;
        side[c] = i < 2 ? -1.0f : 1.0f;
        face[i] = corner(a, side);
      }
      add_face(box, face, paint);
      // The edge between the faces across a and b.
      for (const float other : SIDES) {
        side[b] = other;
        Vec3f low = side, high = side;
        low[c] = -1.0f;
        high[c] = 1.0f;
        add_face(box, std::array{corner(a, low), corner(a, high), corner(b, high), corner(b, low)},
                 bare(paint));
      }
    }
  }
  for (const float x : SIDES)
    for (const float y : SIDES)
      for (const float z : SIDES) {
        const Vec3f side(x, y, z);
        add_face(box, std::array{corner(0, side), corner(1, side), corner(2, side)}, bare(paint));
      }
  onto.append(box, at);
}

void weld_tube(Surface& onto, float lower, float upper, float height, const Transform& at,
               const Color& paint) {
  const int segments = std::max(lower, upper) > 0.02f ? 24 : 12;
  Surface tube = cylinder_mesh(upper, lower, height, segments)->surfaces[0];
  for (Vertex& v : tube.vertices) v.color = paint;
  onto.append(tube, at);
}

}  // namespace zrv
