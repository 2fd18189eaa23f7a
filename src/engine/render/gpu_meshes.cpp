#include "engine/render/gpu_meshes.h"

#include <array>
#include <cmath>
#include <cstddef>

#include <GLES3/gl3.h>

namespace zrv {
namespace {

struct PackedVertex {
  Vec3f position;
  std::array<std::int8_t, 4> normal;
  Vec2f uv;
  std::array<std::uint8_t, 4> color;
  std::array<std::uint8_t, 4> bones;
  std::array<std::uint8_t, 4> weights;
};

std::uint8_t to_byte(float v) {
  return static_cast<std::uint8_t>(std::lround(glm::clamp(v, 0.0f, 1.0f) * 255.0f));
}
std::int8_t to_signed(float v) {
  return static_cast<std::int8_t>(std::lround(glm::clamp(v, -1.0f, 1.0f) * 127.0f));
}

// Rounded weights must still sum to 255, or limbs shrink; the strongest takes the difference.
std::array<std::uint8_t, 4> pack_weights(const std::array<float, 4>& weights) {
  std::array<std::uint8_t, 4> packed{};
  int rest = 255;
  for (std::size_t i = 1; i < 4; ++i) {
    packed[i] = to_byte(weights[i]);
    rest -= packed[i];
  }
  packed[0] = static_cast<std::uint8_t>(std::max(rest, 0));
  return packed;
}

std::vector<PackedVertex> pack(const Surface& surface) {
  std::vector<PackedVertex> packed;
  packed.reserve(surface.vertices.size());
  for (std::size_t i = 0; i < surface.vertices.size(); ++i) {
    const Vertex& v = surface.vertices[i];
    PackedVertex p{
        v.position, {to_signed(v.normal.x), to_signed(v.normal.y), to_signed(v.normal.z), 0},
        v.uv,       {to_byte(v.color.r), to_byte(v.color.g), to_byte(v.color.b), to_byte(v.color.a)},
        {},         {}};
    if (!surface.skin.empty()) {
      p.bones = surface.skin[i].bones;
      p.weights = pack_weights(surface.skin[i].weights);
    }
    packed.push_back(p);
  }
  return packed;
}

const void* offset(std::size_t bytes) {
  return reinterpret_cast<const void*>(bytes);
}

void describe_vertices() {
  constexpr GLsizei STRIDE = sizeof(PackedVertex);
  glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, STRIDE, offset(offsetof(PackedVertex, position)));
  glVertexAttribPointer(1, 4, GL_BYTE, GL_TRUE, STRIDE, offset(offsetof(PackedVertex, normal)));
  glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, STRIDE, offset(offsetof(PackedVertex, uv)));
  glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, STRIDE, offset(offsetof(PackedVertex, color)));
  glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, STRIDE, offset(offsetof(PackedVertex, bones)));
  glVertexAttribPointer(5, 4, GL_UNSIGNED_BYTE, GL_TRUE, STRIDE, offset(offsetof(PackedVertex, weights)));
  for (GLuint i = 0; i < 6; ++i) glEnableVertexAttribArray(i);
}

void upload_indices(const Surface& surface, GpuMeshes::Part& part) {
  std::vector<std::uint32_t> all = surface.indices;
  part.levels = {{0, static_cast<int>(all.size())}};
  for (const Detail& detail : surface.details) {
    part.levels.emplace_back(all.size(), static_cast<int>(detail.indices.size()));
    all.insert(all.end(), detail.indices.begin(), detail.indices.end());
  }
  part.short_indices = surface.vertices.size() <= 65536;
  if (part.short_indices) {
    const std::vector<std::uint16_t> small(all.begin(), all.end());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(small.size() * 2), small.data(),
                 GL_STATIC_DRAW);
  } else {
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(all.size() * 4), all.data(),
                 GL_STATIC_DRAW);
  }
}

void upload(const Surface& surface, GpuMeshes::Part& part) {
  const bool is_new = !part.layout;
  if (is_new) {
    part.layout = GlVertexArray::make();
    part.vertices = GlBuffer::make();
    part.indices = GlBuffer::make();
  }
  glBindVertexArray(part.layout.id());
  glBindBuffer(GL_ARRAY_BUFFER, part.vertices.id());
  const std::vector<PackedVertex> vertices = pack(surface);
  glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(PackedVertex)),
               vertices.data(), GL_STATIC_DRAW);
  if (is_new) describe_vertices();
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, part.indices.id());
  upload_indices(surface, part);
  part.lines = surface.lines;
}

}  // namespace

const GpuMeshes::Part& GpuMeshes::part(const MeshPtr& mesh, std::size_t surface) {
  Entry& entry = entries_[mesh->id()];
  if (entry.revision != mesh->revision()) {
    entry.owner = mesh;
    entry.revision = mesh->revision();
    entry.parts.resize(mesh->surfaces.size());
    for (std::size_t i = 0; i < entry.parts.size(); ++i) upload(mesh->surfaces[i], entry.parts[i]);
  }
  return entry.parts[surface];
}

void GpuMeshes::drop_unused() {
  if (++frames_ % 64 != 0) return;
  std::erase_if(entries_, [](const auto& item) { return item.second.owner.expired(); });
}

}  // namespace zrv
