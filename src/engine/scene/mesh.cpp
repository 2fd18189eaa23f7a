#include "engine/scene/mesh.h"

#include <algorithm>
#include <atomic>
#include <cassert>
#include <map>
#include <tuple>

namespace zrv {
namespace {

// Meshes are also made on the loading thread.
std::uint32_t next_id() {
  static std::atomic<std::uint32_t> last{0};
  return ++last;
}

Vec3f unit(const Vec3f& v) {
  const float length = glm::length(v);
  return length > 1e-12f ? v / length : Vec3f(0, 1, 0);
}

}  // namespace

void Surface::add_triangle(const Vertex& a, const Vertex& b, const Vertex& c) {
  const auto first = static_cast<std::uint32_t>(vertices.size());
  vertices.insert(vertices.end(), {a, b, c});
  indices.insert(indices.end(), {first, first + 1, first + 2});
}

void Surface::add_line(const std::vector<Vec3f>& points, const Color& color) {
  assert(lines);
  for (std::size_t i = 0; i < points.size(); ++i) {
    const auto at = static_cast<std::uint32_t>(vertices.size());
    if (i > 0) indices.insert(indices.end(), {at - 1, at});
    vertices.push_back({points[i], {0, 1, 0}, {}, color});
  }
}

void Surface::append(const Surface& other, const Transform& at) {
  const auto first = static_cast<std::uint32_t>(vertices.size());
  const Mat3 turned = glm::transpose(at.inverse().basis);
  const bool mirrored = glm::determinant(at.basis) < 0.0f;
  vertices.reserve(vertices.size() + other.vertices.size());
  for (Vertex v : other.vertices) {
    v.position = at.point(v.position);
    v.normal = unit(turned * v.normal);
    vertices.push_back(v);
  }
  const std::size_t from = indices.size();
  for (const std::uint32_t i : other.indices) indices.push_back(first + i);
  if (mirrored && !lines)
    for (std::size_t i = from; i + 2 < indices.size(); i += 3) std::swap(indices[i + 1], indices[i + 2]);
}

void Surface::make_normals(bool smooth) {
  if (!smooth) {
    std::vector<Vertex> apart;
    apart.reserve(indices.size());
    for (const std::uint32_t i : indices) apart.push_back(vertices[i]);
    vertices = std::move(apart);
    for (std::size_t i = 0; i < indices.size(); ++i) indices[i] = static_cast<std::uint32_t>(i);
  }
  std::map<std::tuple<float, float, float>, Vec3f> sums;
  const auto key = [](const Vec3f& p) { return std::tuple(p.x + 0.0f, p.y + 0.0f, p.z + 0.0f); };
  for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
    Vertex& a = vertices[indices[i]];
    Vertex& b = vertices[indices[i + 1]];
    Vertex& c = vertices[indices[i + 2]];
    const Vec3f area = glm::cross(b.position - a.position, c.position - a.position);
    for (Vertex* v : {&a, &b, &c}) {
      if (smooth)
        sums[key(v->position)] += area;
      else
        v->normal = unit(area);
    }
  }
  if (smooth)
    for (Vertex& v : vertices) v.normal = unit(sums[key(v.position)]);
}

Mesh::Mesh() : id_(next_id()) {}
Mesh::Mesh(Surface surface) : Mesh() {
  surfaces.push_back(std::move(surface));
}

void Mesh::changed() {
  ++revision_;
}

const Box3& Mesh::bounds() const {
  if (bounds_revision_ != revision_) {
    bounds_ = {};
    for (const Surface& surface : surfaces)
      for (const Vertex& v : surface.vertices) bounds_.add(v.position);
    bounds_revision_ = revision_;
  }
  return bounds_;
}

std::size_t Mesh::triangle_count() const {
  std::size_t count = 0;
  for (const Surface& surface : surfaces)
    if (!surface.lines) count += surface.indices.size() / 3;
  return count;
}

}  // namespace zrv
