// Whether fighters can stand and walk somewhere, and beside it.
#pragma once

#include "sim/map/arena.h"

namespace zrv::map_tool {

// Barrels stand in the way of walkers until they blow, but belong to the match: here they are put up for all
// that follows.
void add_barrels(ZrvArena& arena);

// Whether somebody gets straight from one place to the other on foot.
bool walks(const ZrvArena& arena, const Vec3& from, const Vec3& to);

// Whether one gets there and back on foot, also without keeping to the line: no wall or fall is beside it.
bool is_way(const ZrvArena& arena, const Vec3& a, const Vec3& b);

// Half of the free width around a place, in a few steps; 0 beside a wall or a fall.
double room(const ZrvArena& arena, const Vec3& feet);

}  // namespace zrv::map_tool
