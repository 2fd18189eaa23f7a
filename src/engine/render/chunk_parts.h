// Which stretches of a wide surface's indices are drawn.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

#include "engine/scene/mesh.h"

namespace zrv {

// How a chunk is drawn.
enum class ChunkVersion : std::uint8_t { none, simple, whole };

// First index and number of indices, of the surface's own followed by those of its only detail.
using Parts = std::vector<std::pair<std::size_t, std::size_t>>;

// Few stretches that hold every chunk at least as `wanted`, which has one version for each.
Parts parts_of(const Surface& surface, std::vector<ChunkVersion> wanted);

}  // namespace zrv
