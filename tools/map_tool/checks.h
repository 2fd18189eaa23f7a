// What must hold on every map beyond what the loader tests: a match that runs into one of these faults is
// spoilt for its players.
#pragma once

#include <string>
#include <vector>

#include "tools/map_tool/floor.h"

namespace zrv::map_tool {

// Checks the map: one line for each fault, none for a sound map.
std::vector<std::string> check_map(const ZrvArena& arena, const Floor& floor);

}  // namespace zrv::map_tool
