#include "engine/render/chunk_parts.h"

#include <algorithm>
#include <limits>

namespace zrv {
namespace {

// Closes the narrowest gaps until `most` stretches of that version are left: a few triangles too many cost
// less than a draw call. Only finer versions take a chunk from others; drawn in both, it would flicker.
void join(const std::vector<Chunk>& chunks, std::vector<ChunkVersion>& versions, ChunkVersion joined,
          std::size_t most) {
  constexpr std::size_t NARROW = 150 * 3, CLOSED = std::numeric_limits<std::size_t>::max();
  while (true) {
    std::size_t stretches = 0, narrowest = CLOSED, from = 0, end = 0;
    std::size_t gap = CLOSED, gap_from = 0;  // since the last stretch
    for (std::size_t i = 0; i < versions.size(); ++i) {
      if (versions[i] == joined) {
        if (i == 0 || versions[i - 1] != joined) ++stretches;
        if (gap_from < i && gap < narrowest) narrowest = gap, from = gap_from, end = i;
        gap = 0;
        gap_from = i + 1;
      } else if (versions[i] > joined) {
        gap = CLOSED;
      } else if (gap != CLOSED) {
        gap += joined == ChunkVersion::whole ? chunks[i].count : chunks[i].simple_count;
      }
    }
    if (narrowest == CLOSED || (stretches <= most && narrowest > NARROW)) return;
    std::fill(versions.begin() + static_cast<std::ptrdiff_t>(from),
              versions.begin() + static_cast<std::ptrdiff_t>(end), joined);
  }
}

void add_part(Parts& parts, std::size_t first, std::size_t count) {
  if (count == 0) return;
  if (!parts.empty() && parts.back().first + parts.back().second == first)
    parts.back().second += count;
  else
    parts.emplace_back(first, count);
}

}  // namespace

Parts parts_of(const Surface& surface, std::vector<ChunkVersion> versions) {
  join(surface.chunks, versions, ChunkVersion::whole, 3);
  join(surface.chunks, versions, ChunkVersion::simple, 2);
  Parts parts, simple;
  for (std::size_t i = 0; i < versions.size(); ++i) {
    const Chunk& chunk = surface.chunks[i];
    if (versions[i] == ChunkVersion::whole) add_part(parts, chunk.first, chunk.count);
    if (versions[i] == ChunkVersion::simple)
      add_part(simple, surface.indices.size() + chunk.simple_first, chunk.simple_count);
  }
  parts.insert(parts.end(), simple.begin(), simple.end());
  return parts;
}

}  // namespace zrv
