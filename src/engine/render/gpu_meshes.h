// The device's copies of meshes, made when first drawn and dropped when nobody has the mesh any more.
#pragma once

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
    // Of the whole surface, then of its simpler details: first index and number of indices.
    std::vector<std::pair<std::size_t, int>> levels;
    bool short_indices = false;
    bool lines = false;
  };

  const Part& part(const MeshPtr& mesh, std::size_t surface);
  // Call once a frame.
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
