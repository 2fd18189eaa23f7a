// Triangles in memory, in one surface for each material. Shared by everything that shows them.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/scene/material.h"
#include "engine/transform.h"

namespace zrv {

struct Vertex {
  Vec3f position{0.0f};
  Vec3f normal{0.0f, 1.0f, 0.0f};
  Vec2f uv{0.0f};
  Color color{};
};

// Up to four bones that move a vertex, by index in the mesh's skin, strongest first; weights sum to 1.
struct SkinWeights {
  std::array<std::uint8_t, 4> bones{};
  std::array<float, 4> weights{1.0f, 0.0f, 0.0f, 0.0f};
};

// A simpler version on the same vertices, for things that are small on the screen.
struct Detail {
  std::vector<std::uint32_t> indices;
  float error = 0.0f;  // metres that the outline may be off
};

// Triangles that lie together, so that only what the camera sees of a wide mesh is drawn.
struct Chunk {
  Box3 box;
  std::size_t first = 0;  // in the surface's indices
  std::size_t count = 0;
  std::size_t simple_first = 0;  // in those of its only detail
  std::size_t simple_count = 0;
};

// Some of a surface's indices, those of its only detail counted on after its own: first and number of each
// stretch.
using Parts = std::vector<std::pair<std::size_t, std::size_t>>;

struct Surface {
  std::string name;
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> indices;  // triangles, counter-clockwise seen from outside; pairs when `lines`
  std::vector<SkinWeights> skin;       // empty, or one for each vertex
  std::vector<Detail> details;         // simplest last
  std::vector<Chunk> chunks;           // all indices in order, or none
  MaterialPtr material;
  bool lines = false;

  void add_triangle(const Vertex& a, const Vertex& b, const Vertex& c);
  // A line through all points, for surfaces of `lines`.
  void add_line(const std::vector<Vec3f>& points, const Color& color = {});
  // Adds a copy of another surface's triangles.
  void append(const Surface& other, const Transform& at = {});
  // Normals from the triangles, averaged over vertices that share a position (or kept apart: flat).
  void make_normals(bool smooth = true);
};

// Which bones a skinned mesh follows, and where each stood when the mesh was bound to it.
struct Skin {
  std::vector<std::string> bones;
  std::vector<Transform> to_bone;  // from mesh space into the bone's space
};

class Mesh {
 public:
  Mesh();
  explicit Mesh(Surface surface);

  std::string name;
  std::vector<Surface> surfaces;
  std::shared_ptr<const Skin> skin;  // null for rigid meshes
  // The same shape at another size, which is drawn in the mesh's place: so all boxes share a draw call.
  std::shared_ptr<Mesh> unit;
  Vec3f unit_scale{1.0f};
  // What throws the shadow in the mesh's place: one surface without material, then those with holes.
  std::shared_ptr<Mesh> shadow;

  // Makes wide meshes drawable in chunks, and the shadow. Call it on meshes that stay as they are, once
  // complete.
  void settle();

  std::uint32_t id() const { return id_; }
  // Call after changing vertices or indices of a mesh that may have been drawn.
  void changed();
  std::uint32_t revision() const { return revision_; }
  const Box3& bounds() const;
  std::size_t triangle_count() const;

 private:
  std::uint32_t id_;
  std::uint32_t revision_ = 1;
  mutable std::uint32_t bounds_revision_ = 0;
  mutable Box3 bounds_;
};

using MeshPtr = std::shared_ptr<Mesh>;

}  // namespace zrv
