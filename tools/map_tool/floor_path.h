// The way over the floor where no routes are known yet.
#pragma once

#include <vector>

#include "tools/map_tool/floor.h"

namespace zrv::map_tool {

// The way from the nearest of the starts to a goal in steps of one cell, rather through the middle of open
// places than along walls and edges. Empty when nobody gets there on foot.
std::vector<Vec3> floor_path(const ZrvArena& arena, const Floor& floor, const std::vector<Vec3>& starts,
                             const std::vector<Vec3>& goals);

}  // namespace zrv::map_tool
