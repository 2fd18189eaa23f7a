#include "assets/street/reflection.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>
#include <glm/matrix.hpp>
#include <glm/vector_relational.hpp>

#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

constexpr glm::vec4 BLACK{0, 0, 0, 1};

struct Triangle {
  glm::vec3 middle, light;  // the colour times the area
  float area;
};

std::vector<Triangle> triangles_of(std::span<const Reflection::Painted> seen) {
  std::vector<Triangle> all;
  for (const auto& [mesh, colour] : seen)
    for (std::size_t i = 0; i < mesh->triangles.size(); i += 3) {
      const Vertex &a = mesh->vertices[mesh->triangles[i]], &b = mesh->vertices[mesh->triangles[i + 1]],
                   &c = mesh->vertices[mesh->triangles[i + 2]];
      const float area = glm::length(glm::cross(b.at - a.at, c.at - a.at)) / 2;
      const glm::vec3 tone = colour * glm::vec3(a.colour + b.colour + c.colour) / 3.0f;
      all.push_back({(a.at + b.at + c.at) / 3.0f, tone * area, area});
    }
  return all;
}

// Between every other corner of a box: the fewest triangles that are seen from all sides.
Mesh crystal(glm::vec3 size) {
  Mesh mesh;
  for (const glm::vec3 corner : {glm::vec3(1, 1, 1), {1, -1, -1}, {-1, 1, -1}, {-1, -1, 1}})
    mesh.vertices.push_back({.at = corner * size * 0.5f});
  mesh.triangles = {0, 1, 2, 0, 3, 1, 0, 2, 3, 1, 3, 2};
  return mesh;
}

}  // namespace

bool Reflection::is_dry(const Mesh& mesh) const {
  const glm::vec3 at = bounds(mesh).middle();
  return std::ranges::any_of(
      dry_, [&](const glm::vec4& r) { return at.x > r.x && at.z > r.y && at.x < r.z && at.z < r.w; });
}

// Panes lie behind the face of their wall, which is mirrored as a plain box. The sides of deep ones aren't
// missed there.
void Reflection::add_window(const Mesh& pane) {
  if (is_dry(pane)) return;
  const glm::vec3 out = pane.vertices[pane.triangles.front()].normal;
  Mesh front = pane;
  front.triangles.clear();
  for (std::size_t i = 0; i < pane.triangles.size(); i += 3)
    if (glm::dot(pane.vertices[pane.triangles[i]].normal, out) > 0.5f)
      front.triangles.insert(front.triangles.end(), &pane.triangles[i], &pane.triangles[i] + 3);
  Mesh shown = coloured(shaded(front, 0.6f), BLACK);
  for (Vertex& v : shown.vertices) v.at += 0.4f * v.normal;
  append(lights_, shown);
}

// Of bulbs no more is seen than their size, but letters keep their shape.
void Reflection::add_light(const Mesh& lamp, glm::vec2 uv, const glm::mat4& at) {
  const Bounds b = bounds(lamp);
  const bool small = std::max({b.size().x, b.size().y, b.size().z}) < 1;
  const Mesh shown = small && lamp.triangle_count() > 12
                         ? placed(crystal(b.size() * 1.1f), glm::translate(glm::mat4(1), b.middle()))
                         : lamp;
  const Mesh there = placed(shaded(shown, 0.6f), at);
  if (!is_dry(there)) append(lights_, coloured(with_uv(there, uv), BLACK));
}

void Reflection::add_solid(glm::vec3 size, const glm::mat4& at) {
  solids_.push_back({size, at});
}

Mesh Reflection::finished(std::span<const Painted> seen, glm::vec2 dark) const {
  constexpr float AROUND = 0.3f;  // metres that things may stand out of what stops fighters
  constexpr glm::vec3 UNSEEN{0.12f, 0.1f, 0.1f};
  const std::vector<Triangle> triangles = triangles_of(seen);
  Mesh all = lights_;
  for (const Solid& solid : solids_) {
    const glm::mat4 inside = glm::inverse(solid.at);
    const glm::vec3 half = solid.size / 2.0f + AROUND;
    glm::vec3 light{0};
    float area = 0;
    for (const Triangle& t : triangles) {
      if (glm::any(glm::greaterThan(glm::abs(glm::vec3(inside * glm::vec4(t.middle, 1))), half))) continue;
      light += t.light, area += t.area;
    }
    const glm::vec4 colour(area > 0 ? light / area : UNSEEN, 1);
    // A little smaller, so that what shines on its faces stays before them.
    append(all, coloured(with_uv(placed(shaded(box(solid.size * 0.98f), 0.6f), solid.at), dark), colour));
  }
  return all;
}

}  // namespace zrv::assets
