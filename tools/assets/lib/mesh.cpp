/*
 * Joins, transforms, welds and shades indexed triangle meshes. append grows its first argument;
 * the other functions that change a mesh hand back a new one, so calls can be nested. A mesh built
 * without normals gets them from shaded, which looks at all faces around a place and splits
 * vertices at hard edges, while welded merges only vertices that agree in every bit.
 */
#include "assets/lib/mesh.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/matrix.hpp>
#include <map>
#include <tuple>

namespace zrv::assets {
namespace {

using Place = std::tuple<std::int32_t, std::int32_t, std::int32_t>;

// Points closer than a hundredth of a millimetre are one corner.
Place place_of(glm::vec3 at) {
  // The cast holds coordinates up to about 21,474 either way; 0.123456 becomes 12346.
  const auto grid = [](float v) { return static_cast<std::int32_t>(std::lround(v * 1e5f)); };
  return {grid(at.x), grid(at.y), grid(at.z)};
}

struct Corner {
  std::uint32_t triangle;
  glm::vec3 face;  // unit normal of the triangle
  float weight;    // angle of the triangle at this corner
};

float angle_at(glm::vec3 corner, glm::vec3 b, glm::vec3 c) {
  const glm::vec3 u = b - corner, v = c - corner;
  const float lengths = glm::length(u) * glm::length(v);
  // Rounding can push the cosine just past 1, where acos gives NaN, hence the clamp. A side
  // without length gives no weight.
  return lengths < 1e-14f ? 0.0f : std::acos(std::clamp(glm::dot(u, v) / lengths, -1.0f, 1.0f));
}

}  // namespace

void append(Mesh& mesh, const Mesh& more) {
  // Taken before the insert: with 4 vertices present, index 0 of `more` becomes 4.
  const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
  mesh.vertices.insert(mesh.vertices.end(), more.vertices.begin(), more.vertices.end());
  mesh.triangles.reserve(mesh.triangles.size() + more.triangles.size());
  for (const std::uint32_t i : more.triangles) mesh.triangles.push_back(first + i);
}

Mesh flipped(Mesh mesh) {
  for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3)
    std::swap(mesh.triangles[i + 1], mesh.triangles[i + 2]);
  for (Vertex& v : mesh.vertices) v.normal = -v.normal;
  return mesh;
}

Mesh placed(Mesh mesh, const glm::mat4& by) {
  const glm::mat3 linear(by);
  const float determinant = glm::determinant(linear);
  // Normals need the inverse transpose to stay upright under uneven scale, so the matrix must be
  // invertible. Mirroring x, for instance, leaves the normal (1, 0, 0) as it is here, and
  // flipped() then makes it (-1, 0, 0).
  const glm::mat3 turn = glm::transpose(glm::inverse(linear)) * (determinant < 0 ? -1.0f : 1.0f);
  for (Vertex& v : mesh.vertices) {
    v.at = glm::vec3(by * glm::vec4(v.at, 1));
    const glm::vec3 n = turn * v.normal;
    // Meshes without normals keep their zeros, which normalize would turn into NaN.
    v.normal = glm::length(n) > 0 ? glm::normalize(n) : n;
  }
  // The normals' sign above undoes the one that flipped() brings.
  return determinant < 0 ? flipped(std::move(mesh)) : mesh;
}

Mesh coloured(Mesh mesh, glm::vec4 colour) {
  for (Vertex& v : mesh.vertices) v.colour = colour;
  return mesh;
}

Mesh with_uv(Mesh mesh, glm::vec2 uv) {
  for (Vertex& v : mesh.vertices) v.uv = uv;
  return mesh;
}

Bounds bounds(const Mesh& mesh) {
  if (mesh.vertices.empty()) return {};
  Bounds box{mesh.vertices[0].at, mesh.vertices[0].at};
  for (const Vertex& v : mesh.vertices) {
    box.low = glm::min(box.low, v.at);
    box.high = glm::max(box.high, v.at);
  }
  return box;
}

// The whole vertex is compared bit by bit, so 0.0 and -0.0 stay apart. Vertices that no triangle
// uses drop out.
Mesh welded(const Mesh& mesh) {
  using Bits = std::array<std::uint32_t, sizeof(Vertex) / 4>;
  Mesh out;
  std::map<Bits, std::uint32_t> known;
  for (const std::uint32_t i : mesh.triangles) {
    const Vertex& v = mesh.vertices[i];
    const auto [found, is_new] =
        known.try_emplace(std::bit_cast<Bits>(v), static_cast<std::uint32_t>(out.vertices.size()));
    if (is_new) out.vertices.push_back(v);
    out.triangles.push_back(found->second);
  }
  return out;
}

// The first pass files each triangle's normal under its three places, the second sums for each
// corner those within the crease. With a crease of 0.7 the limit is about 0.76, so the sides of a
// cube, whose normals have a dot product of 0, stay hard. Weighting by angle keeps a flat side's
// say the same however it is cut into triangles.
Mesh shaded(const Mesh& mesh, float crease) {
  std::map<Place, std::vector<Corner>> corners;
  std::vector<glm::vec3> faces(mesh.triangle_count());
  for (std::uint32_t t = 0; t < faces.size(); ++t) {
    std::array<glm::vec3, 3> p;
    for (std::size_t k = 0; k < 3; ++k) p[k] = mesh.vertices[mesh.triangles[t * 3 + k]].at;
    const glm::vec3 n = glm::cross(p[1] - p[0], p[2] - p[0]);
    if (glm::length(n) < 1e-12f) continue;  // no area, no say
    faces[t] = glm::normalize(n);
    for (std::size_t k = 0; k < 3; ++k)
      corners[place_of(p[k])].push_back({t, faces[t], angle_at(p[k], p[(k + 1) % 3], p[(k + 2) % 3])});
  }

  Mesh out;
  const float limit = std::cos(crease);
  // One vertex for each old vertex and each direction it is lit from.
  std::map<std::tuple<std::uint32_t, Place>, std::uint32_t> made;
  for (std::uint32_t t = 0; t < faces.size(); ++t) {
    if (faces[t] == glm::vec3(0)) continue;
    for (std::size_t k = 0; k < 3; ++k) {
      const std::uint32_t old = mesh.triangles[t * 3 + k];
      Vertex vertex = mesh.vertices[old];
      glm::vec3 sum(0);
      for (const Corner& c : corners[place_of(vertex.at)])
        if (c.triangle == t || glm::dot(c.face, faces[t]) > limit) sum += c.face * c.weight;
      vertex.normal = glm::length(sum) > 1e-9f ? glm::normalize(sum) : faces[t];
      // The factor 0.01 makes place_of compare normals in steps of a thousandth.
      const auto [found, is_new] = made.try_emplace({old, place_of(vertex.normal * 0.01f)},
                                                    static_cast<std::uint32_t>(out.vertices.size()));
      if (is_new) out.vertices.push_back(vertex);
      out.triangles.push_back(found->second);
    }
  }
  return out;
}

}  // namespace zrv::assets
