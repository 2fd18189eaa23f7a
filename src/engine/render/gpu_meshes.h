// The device's copies of meshes, made when first drawn and dropped when nobody has the mesh any more.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/gl/handle.h"
#include "engine/scene/mesh.h"

namespace zrv {

class GpuMeshes {
 public:
  struct Part {
    GlVertexArray layout;
    GlBuffer vertices;
    GlBuffer skin;  // of skinned surfaces
    GlBuffer indices;
    // The indices of the whole surface, then of each simpler detail.
    Parts levels;
    bool short_indices = false;
    bool lines = false;

    // For surfaces that are drawn in parts: all indices, as the device takes them, and those of the last
    // parts.
    std::vector<std::byte> all_indices;
    Parts parts;
    GlBuffer part_indices;

    std::size_t index_size() const { return short_indices ? 2 : 4; }
  };

  Part& part(const MeshPtr& mesh, std::size_t surface);
  // Makes ready to draw all parts with one call, or the whole of a detail when there are none. Returns where
  // its indices begin and how many they are.
  static std::pair<std::size_t, std::size_t> choose(Part& part, const Parts& parts, std::size_t detail);
  // Frees the copies of meshes that are gone. Call it once a frame.
  void drop_unused();

 private:
  struct Entry {
    std::weak_ptr<Mesh> owner;
    std::uint32_t revision = 0;
    std::vector<Part> parts;
  };
  std::unordered_map<std::uint32_t, Entry> entries_;
  int frames_ = 0;
};

}  // namespace zrv
