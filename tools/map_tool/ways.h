// Finds the ways of a map: points from which fighters see each other's feet free, and the walks between them.
#pragma once

#include <utility>
#include <vector>

#include "tools/map_tool/floor.h"

namespace zrv::map_tool {

struct Ways {
  std::vector<Vec3> nodes;
  std::vector<std::pair<int, int>> edges;
};

Ways find_ways(const ZrvArena& arena, const Floor& floor);

// Whether the level looks the same when it is turned by half a turn: then ways and cover are made so, too,
// and neither side has better ones.
bool is_symmetric(const ZrvArena& arena);
inline Vec3 mirrored(const Vec3& v) {
  return {0.0 - v.x, v.y, 0.0 - v.z};
}

}  // namespace zrv::map_tool
