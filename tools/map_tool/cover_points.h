// Finds the places of a map from which fighters can fight out of cover.
#pragma once

#include <vector>

#include "sim/map/cover_map.h"
#include "tools/map_tool/floor.h"

namespace zrv::map_tool {

// At most as many as a cover file may hold; those near the zones first. The entries are nodes of the map's
// routes, so these must be known.
std::vector<ZrvCoverMap::Point> find_cover(const ZrvArena& arena, const Floor& floor);

}  // namespace zrv::map_tool
