#include "client/weapons/welded_pieces.h"

#include <algorithm>
#include <array>
#include <utility>

#include "engine/scene/shapes.h"

namespace zrv {
namespace {

constexpr std::array SIDES{-1.0f, 1.0f};

struct Simpler {
  float error;     // metres
  float smallest;  // square metres of the largest side that a piece must have to be in it
  int segments;
};
constexpr std::array SIMPLER{Simpler{0.01f, 0.002f, 8}, Simpler{0.03f, 0.005f, 5}};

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

void add_painted(Surface& onto, Surface piece, const Transform& at, const Color& paint) {
  for (Vertex& v : piece.vertices) v.color = paint;
  onto.append(piece, at);
}

Surface cut_box(const Vec3f& size, const Color& paint) {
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
  return box;
}

// Of its largest side.
float area(const Vec3f& size) {
  return size.x * size.y * size.z / std::min({size.x, size.y, size.z});
}

}  // namespace

void WeldedPieces::add_box(const Vec3f& size, const Transform& at, const Color& paint) {
  versions_[0].append(cut_box(size, paint), at);
  for (std::size_t i = 0; i < SIMPLER.size(); ++i)
    if (area(size) >= SIMPLER[i].smallest)
      add_painted(versions_[i + 1], box_mesh(size)->surfaces[0], at, paint);
}

void WeldedPieces::add_tube(float lower, float upper, float height, const Transform& at, const Color& paint) {
  const float widest = std::max(lower, upper);
  const auto add = [&](Surface& onto, int segments) {
    add_painted(onto, cylinder_mesh(upper, lower, height, segments)->surfaces[0], at, paint);
  };
  add(versions_[0], widest > 0.02f ? 24 : 12);
  for (std::size_t i = 0; i < SIMPLER.size(); ++i)
    if (area({2.0f * widest, height, 2.0f * widest}) >= SIMPLER[i].smallest)
      add(versions_[i + 1], SIMPLER[i].segments);
}

MeshPtr WeldedPieces::join(MaterialPtr worn) const {
  Surface all = versions_[0];
  all.material = std::move(worn);
  for (std::size_t i = 0; i < SIMPLER.size(); ++i) {
    const auto first = static_cast<std::ptrdiff_t>(all.indices.size());
    all.append(versions_[i + 1]);
    all.details.push_back({{all.indices.begin() + first, all.indices.end()}, SIMPLER[i].error});
    all.indices.resize(static_cast<std::size_t>(first));
  }
  return std::make_shared<Mesh>(std::move(all));
}

}  // namespace zrv
