// Indexed triangles and what every asset does with them: join, place, weld, shade.
#pragma once

#include <array>
#include <cstdint>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <vector>

namespace zrv::assets {

struct Vertex {
  glm::vec3 at{0};
  glm::vec3 normal{0};
  glm::vec2 uv{0};
  glm::vec4 colour{1};  // linear, multiplies the material's colour
  std::array<std::uint8_t, 4> joints{};
  glm::vec4 weights{0};  // all zero where the mesh has no skin
};

// Counter-clockwise triangles seen from outside; three indices each.
struct Mesh {
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> triangles;

  std::size_t triangle_count() const { return triangles.size() / 3; }
};

struct Bounds {
  glm::vec3 low{0}, high{0};
  glm::vec3 size() const { return high - low; }
  glm::vec3 middle() const { return (low + high) * 0.5f; }
};

void append(Mesh& mesh, const Mesh& more);
// Mirroring matrices keep the outside outside.
Mesh placed(Mesh mesh, const glm::mat4& by);
Mesh coloured(Mesh mesh, glm::vec4 colour);
Mesh with_uv(Mesh mesh, glm::vec2 uv);  // one texel for the whole mesh: palette textures
Mesh flipped(Mesh mesh);
Bounds bounds(const Mesh& mesh);

Mesh welded(const Mesh& mesh);  // equal vertices become one

// Normals from the faces: edges sharper than `crease` radians stay hard, all others are smooth.
// Vertices at one place count as one here, whatever their uv; vertices are split where needed.
Mesh shaded(const Mesh& mesh, float crease);

}  // namespace zrv::assets
