#include "engine/scene/shapes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numbers>

namespace zrv {
namespace {

constexpr float TAU_F = 2.0f * std::numbers::pi_v<float>;

// Equal shapes are shared until their last user is gone.
template <class Make>
MeshPtr kept(const std::array<float, 8>& key, const Make& make) {
  static std::map<std::array<float, 8>, std::weak_ptr<Mesh>> made;
  std::weak_ptr<Mesh>& slot = made[key];
  MeshPtr mesh = slot.lock();
  if (!mesh) slot = mesh = std::make_shared<Mesh>(make());
  return mesh;
}

// `mesh` is `unit` at another size.
MeshPtr with_unit(MeshPtr mesh, MeshPtr unit, const Vec3f& size) {
  if (!mesh->unit) mesh->unit_scale = size;
  if (!mesh->unit) mesh->unit = std::move(unit);
  return mesh;
}

void add_quad(Surface& s, const std::array<Vec3f, 4>& corners) {
  constexpr std::array<Vec2f, 4> UV{Vec2f(0, 1), Vec2f(1, 1), Vec2f(1, 0), Vec2f(0, 0)};
  const Vec3f normal = glm::normalize(glm::cross(corners[1] - corners[0], corners[2] - corners[0]));
  const auto first = static_cast<std::uint32_t>(s.vertices.size());
  for (std::size_t i = 0; i < 4; ++i) s.vertices.push_back({corners[i], normal, UV[i], {}});
  for (const std::uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) s.indices.push_back(first + i);
}

// A grid of (rows + 1) x (columns + 1) vertices; `at` gives each for its row and column as 0 to 1.
// Rows go down and columns to the right seen from outside, so that triangles face outwards.
template <class At>
void add_grid(Surface& s, int rows, int columns, const At& at) {
  const auto first = static_cast<std::uint32_t>(s.vertices.size());
  for (int r = 0; r <= rows; ++r)
    for (int c = 0; c <= columns; ++c)
      s.vertices.push_back(at(static_cast<float>(r) / static_cast<float>(rows),
                              static_cast<float>(c) / static_cast<float>(columns)));
  const auto wide = static_cast<std::uint32_t>(columns + 1);
  for (std::uint32_t r = 0; r < static_cast<std::uint32_t>(rows); ++r)
    for (std::uint32_t c = 0; c < static_cast<std::uint32_t>(columns); ++c) {
      const std::uint32_t a = first + r * wide + c;
      for (const std::uint32_t i : {a, a + wide, a + 1, a + 1, a + wide, a + wide + 1})
        s.indices.push_back(i);
    }
}

// A point on the circle around y, starting at +z and going to +x: counter-clockwise seen from above.
Vec3f around(float turns) {
  return {std::sin(turns * TAU_F), 0.0f, std::cos(turns * TAU_F)};
}

void add_disc(Surface& s, float radius, float y, float up, int segments) {
  const auto first = static_cast<std::uint32_t>(s.vertices.size());
  s.vertices.push_back({{0, y, 0}, {0, up, 0}, {0.5f, 0.5f}, {}});
  for (int i = 0; i <= segments; ++i) {
    const Vec3f d = around(static_cast<float>(i) / static_cast<float>(segments));
    s.vertices.push_back(
        {d * radius + Vec3f(0, y, 0), {0, up, 0}, {0.5f + 0.5f * d.x, 0.5f + 0.5f * d.z}, {}});
  }
  for (std::uint32_t i = 1; i <= static_cast<std::uint32_t>(segments); ++i) {
    const std::uint32_t next = up > 0 ? i + 1 : i, last = up > 0 ? i : i + 1;
    s.indices.insert(s.indices.end(), {first, first + last, first + next});
  }
}

}  // namespace

MeshPtr box_mesh(const Vec3f& size) {
  const MeshPtr mesh = kept({1, size.x, size.y, size.z}, [&] {
    Surface s;
    const Vec3f h = size * 0.5f;
    add_quad(s, {Vec3f(-h.x, -h.y, h.z), {h.x, -h.y, h.z}, {h.x, h.y, h.z}, {-h.x, h.y, h.z}});
    add_quad(s, {Vec3f(h.x, -h.y, -h.z), {-h.x, -h.y, -h.z}, {-h.x, h.y, -h.z}, {h.x, h.y, -h.z}});
    add_quad(s, {Vec3f(h.x, -h.y, h.z), {h.x, -h.y, -h.z}, {h.x, h.y, -h.z}, {h.x, h.y, h.z}});
    add_quad(s, {Vec3f(-h.x, -h.y, -h.z), {-h.x, -h.y, h.z}, {-h.x, h.y, h.z}, {-h.x, h.y, -h.z}});
    add_quad(s, {Vec3f(-h.x, h.y, h.z), {h.x, h.y, h.z}, {h.x, h.y, -h.z}, {-h.x, h.y, -h.z}});
    add_quad(s, {Vec3f(-h.x, -h.y, -h.z), {h.x, -h.y, -h.z}, {h.x, -h.y, h.z}, {-h.x, -h.y, h.z}});
    return s;
  });
  return size == Vec3f(1.0f) ? mesh : with_unit(mesh, box_mesh(Vec3f(1.0f)), size);
}

MeshPtr sphere_mesh(float radius, float height, int segments, int rings) {
  const MeshPtr mesh =
      kept({2, radius, height, static_cast<float>(segments), static_cast<float>(rings)}, [&] {
        Surface s;
        add_grid(s, rings, segments, [&](float down, float turn) {
          const float polar = down * TAU_F * 0.5f;
          const Vec3f d = around(turn) * std::sin(polar) + Vec3f(0, std::cos(polar), 0);
          const Vec3f half(radius, height * 0.5f, radius);
          return Vertex{d * half, glm::normalize(d / half), {turn, down}, {}};
        });
        return s;
      });
  if (radius == 1.0f && height == 2.0f) return mesh;
  return with_unit(mesh, sphere_mesh(1.0f, 2.0f, segments, rings), {radius, height * 0.5f, radius});
}

MeshPtr cylinder_mesh(float top_radius, float bottom_radius, float height, int segments, bool caps,
                      int rings) {
  const MeshPtr mesh = kept({3, top_radius, bottom_radius, height, static_cast<float>(segments),
                             caps ? 1.0f : 0.0f, static_cast<float>(rings)},
                            [&] {
                              Surface s;
                              const float slope = (bottom_radius - top_radius) / height;
                              add_grid(s, rings, segments, [&](float down, float turn) {
                                const Vec3f d = around(turn);
                                const float radius = top_radius + (bottom_radius - top_radius) * down;
                                return Vertex{d * radius + Vec3f(0, height * (0.5f - down), 0),
                                              glm::normalize(d + Vec3f(0, slope, 0)),
                                              {turn, down},
                                              {}};
                              });
                              if (caps && top_radius > 0)
                                add_disc(s, top_radius, height * 0.5f, 1.0f, segments);
                              if (caps && bottom_radius > 0)
                                add_disc(s, bottom_radius, -height * 0.5f, -1.0f, segments);
                              return s;
                            });
  // Cylinders of one taper are one shape.
  const float widest = std::max(top_radius, bottom_radius);
  if (widest <= 0.0f || (widest == 1.0f && height == 1.0f)) return mesh;
  return with_unit(mesh,
                   cylinder_mesh(top_radius / widest, bottom_radius / widest, 1.0f, segments, caps, rings),
                   {widest, height, widest});
}

MeshPtr torus_mesh(float inner_radius, float outer_radius, int rings, int ring_segments) {
  return kept({4, inner_radius, outer_radius, static_cast<float>(rings), static_cast<float>(ring_segments)},
              [&] {
                Surface s;
                const float tube = (outer_radius - inner_radius) * 0.5f, middle = inner_radius + tube;
                add_grid(s, ring_segments, rings, [&](float round, float turn) {
                  const Vec3f out = around(turn);
                  const float angle = round * TAU_F;
                  const Vec3f d = out * std::sin(angle) + Vec3f(0, std::cos(angle), 0);
                  return Vertex{out * middle + d * tube, d, {turn, round}, {}};
                });
                return s;
              });
}

MeshPtr prism_mesh(const Vec3f& size) {
  return kept({5, size.x, size.y, size.z}, [&] {
    Surface s;
    const Vec3f h = size * 0.5f;
    const auto corner = [](const Vec3f& p, const Vec3f& n) { return Vertex{p, n, {}, {}}; };
    for (const float z : {1.0f, -1.0f}) {
      const Vec3f n(0, 0, z);
      s.add_triangle(corner({-h.x * z, -h.y, h.z * z}, n), corner({h.x * z, -h.y, h.z * z}, n),
                     corner({0, h.y, h.z * z}, n));
    }
    add_quad(s, {Vec3f(h.x, -h.y, h.z), {h.x, -h.y, -h.z}, {0, h.y, -h.z}, {0, h.y, h.z}});
    add_quad(s, {Vec3f(-h.x, -h.y, -h.z), {-h.x, -h.y, h.z}, {0, h.y, h.z}, {0, h.y, -h.z}});
    add_quad(s, {Vec3f(-h.x, -h.y, -h.z), {h.x, -h.y, -h.z}, {h.x, -h.y, h.z}, {-h.x, -h.y, h.z}});
    return s;
  });
}

MeshPtr quad_mesh(const Vec2f& size, bool flat) {
  const MeshPtr mesh = kept({6, size.x, size.y, flat ? 1.0f : 0.0f}, [&] {
    Surface s;
    const Vec2f h = size * 0.5f;
    if (flat)
      add_quad(s, {Vec3f(-h.x, 0, h.y), {h.x, 0, h.y}, {h.x, 0, -h.y}, {-h.x, 0, -h.y}});
    else
      add_quad(s, {Vec3f(-h.x, -h.y, 0), {h.x, -h.y, 0}, {h.x, h.y, 0}, {-h.x, h.y, 0}});
    return s;
  });
  if (size == Vec2f(1.0f)) return mesh;
  return with_unit(mesh, quad_mesh(Vec2f(1.0f), flat), flat ? Vec3f(size.x, 1, size.y) : Vec3f(size, 1));
}

}  // namespace zrv
