// Simpler versions of a surface for figures that are far away, on the same vertices.
#pragma once

#include <cstdint>
#include <vector>

#include "assets/lib/mesh.h"

namespace zrv::assets {

struct Detail {
  std::vector<std::uint32_t> triangles;
  float error = 0;  // metres that the outline may be off
};

// Makes simpler versions, the simplest last; none for small meshes.
std::vector<Detail> simpler(const Mesh& mesh);
// The same for meshes with small things on them, which come after the first `core` triangles: they go first.
std::vector<Detail> simpler(const Mesh& mesh, std::size_t core);

}  // namespace zrv::assets
