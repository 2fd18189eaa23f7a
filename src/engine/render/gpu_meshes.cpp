#include "engine/render/gpu_meshes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <span>

#include <GLES3/gl3.h>

namespace zrv {
namespace {

struct PackedVertex {
  Vec3f position;
  std::array<std::int8_t, 4> normal;
  Vec2f uv;
  std::array<std::uint8_t, 4> color;
};
struct PackedSkin {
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

// Where each vertex goes so that what is drawn together lies together, the simplest version first; -1 for
// vertices that nothing uses. Devices read memory in whole lines.
std::vector<std::int32_t> order_of(const Surface& s, std::size_t& count) {
  std::vector<std::int32_t> order(s.vertices.size(), -1);
  count = 0;
  const auto use = [&](const std::vector<std::uint32_t>& indices, std::size_t first, std::size_t used) {
    for (std::size_t i = first; i < first + used; ++i)
      if (std::int32_t& at = order[indices[i]]; at < 0) at = static_cast<std::int32_t>(count++);
  };
  for (const Chunk& chunk : s.chunks) {
    use(s.details[0].indices, chunk.simple_first, chunk.simple_count);
    use(s.indices, chunk.first, chunk.count);
  }
  for (auto detail = s.details.rbegin(); detail != s.details.rend(); ++detail)
    use(detail->indices, 0, detail->indices.size());
  use(s.indices, 0, s.indices.size());
  return order;
}

PackedVertex pack(const Vertex& v) {
  return {v.position,
          {to_signed(v.normal.x), to_signed(v.normal.y), to_signed(v.normal.z), 0},
          v.uv,
          {to_byte(v.color.r), to_byte(v.color.g), to_byte(v.color.b), to_byte(v.color.a)}};
}

const void* offset(std::size_t bytes) {
  return reinterpret_cast<const void*>(bytes);
}

template <class T>
void fill(GLenum kind, const std::vector<T>& data, GLenum use = GL_STATIC_DRAW) {
  glBufferData(kind, static_cast<GLsizeiptr>(data.size() * sizeof(T)), data.data(), use);
}

void upload_vertices(const Surface& s, const std::vector<std::int32_t>& order, std::size_t count,
                     GpuMeshes::Part& part) {
  std::vector<PackedVertex> vertices(count);
  std::vector<PackedSkin> skin(s.skin.empty() ? 0 : count);
  for (std::size_t i = 0; i < order.size(); ++i) {
    if (order[i] < 0) continue;
    const auto at = static_cast<std::size_t>(order[i]);
    vertices[at] = pack(s.vertices[i]);
    if (!skin.empty()) skin[at] = {s.skin[i].bones, pack_weights(s.skin[i].weights)};
  }
  constexpr GLsizei STRIDE = sizeof(PackedVertex);
  glBindBuffer(GL_ARRAY_BUFFER, part.vertices.id());
  fill(GL_ARRAY_BUFFER, vertices);
  glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, STRIDE, offset(offsetof(PackedVertex, position)));
  glVertexAttribPointer(1, 4, GL_BYTE, GL_TRUE, STRIDE, offset(offsetof(PackedVertex, normal)));
  glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, STRIDE, offset(offsetof(PackedVertex, uv)));
  glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, STRIDE, offset(offsetof(PackedVertex, color)));
  for (GLuint i = 0; i < 4; ++i) glEnableVertexAttribArray(i);
  if (skin.empty()) return;
  glBindBuffer(GL_ARRAY_BUFFER, part.skin.id());
  fill(GL_ARRAY_BUFFER, skin);
  glVertexAttribIPointer(4, 4, GL_UNSIGNED_BYTE, sizeof(PackedSkin), offset(offsetof(PackedSkin, bones)));
  glVertexAttribPointer(5, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(PackedSkin),
                        offset(offsetof(PackedSkin, weights)));
  for (GLuint i = 4; i < 6; ++i) glEnableVertexAttribArray(i);
}

void upload_indices(const Surface& s, const std::vector<std::int32_t>& order, std::size_t count,
                    GpuMeshes::Part& part) {
  std::vector<std::uint32_t> all;
  part.levels.clear();
  const auto add = [&](const std::vector<std::uint32_t>& indices) {
    part.levels.emplace_back(all.size(), indices.size());
    for (const std::uint32_t i : indices) all.push_back(static_cast<std::uint32_t>(order[i]));
  };
  add(s.indices);
  for (const Detail& detail : s.details) add(detail.indices);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, part.indices.id());
  part.short_indices = count < 65536;  // browsers take the index 65535 for a break between strips
  const auto give = [&](const auto& indices) {
    fill(GL_ELEMENT_ARRAY_BUFFER, indices);
    const auto bytes = std::as_bytes(std::span(indices));
    if (!s.chunks.empty()) part.all_indices.assign(bytes.begin(), bytes.end());
  };
  if (part.short_indices)
    give(std::vector<std::uint16_t>(all.begin(), all.end()));
  else
    give(all);
  part.parts.clear();
}

void upload(const Surface& surface, GpuMeshes::Part& part) {
  if (!part.layout) {
    part.layout = GlVertexArray::make();
    part.vertices = GlBuffer::make();
    part.indices = GlBuffer::make();
    if (!surface.skin.empty()) part.skin = GlBuffer::make();
  }
  glBindVertexArray(part.layout.id());
  std::size_t count = 0;
  const std::vector<std::int32_t> order = order_of(surface, count);
  upload_vertices(surface, order, count, part);
  upload_indices(surface, order, count, part);
  part.lines = surface.lines;
}

}  // namespace

GpuMeshes::Part& GpuMeshes::part(const MeshPtr& mesh, std::size_t surface) {
  Entry& entry = entries_[mesh->id()];
  if (entry.revision != mesh->revision()) {
    entry.owner = mesh;
    entry.revision = mesh->revision();
    entry.parts.resize(mesh->surfaces.size());
    for (std::size_t i = 0; i < entry.parts.size(); ++i) upload(mesh->surfaces[i], entry.parts[i]);
  }
  return entry.parts[surface];
}

// What the camera sees of a street changes little from frame to frame, so the last indices often do again.
std::pair<std::size_t, std::size_t> GpuMeshes::choose(Part& part, const Parts& parts, std::size_t detail) {
  if (parts.size() < 2) {
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, part.indices.id());
    return parts.empty() ? part.levels[std::min(detail, part.levels.size() - 1)] : parts.front();
  }
  if (!part.part_indices) part.part_indices = GlBuffer::make();
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, part.part_indices.id());
  std::size_t count = 0;
  for (const auto& [first, length] : parts) count += length;
  if (part.parts == parts) return {0, count};
  part.parts = parts;
  std::vector<std::byte> chosen;
  chosen.reserve(count * part.index_size());
  for (const auto& [first, length] : parts) {
    const auto from = part.all_indices.begin() + static_cast<std::ptrdiff_t>(first * part.index_size());
    chosen.insert(chosen.end(), from, from + static_cast<std::ptrdiff_t>(length * part.index_size()));
  }
  fill(GL_ELEMENT_ARRAY_BUFFER, chosen, GL_STREAM_DRAW);
  return {0, count};
}

void GpuMeshes::drop_unused() {
  if (++frames_ % 64 != 0) return;
  std::erase_if(entries_, [](const auto& item) { return item.second.owner.expired(); });
}

}  // namespace zrv
