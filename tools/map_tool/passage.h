// Whether fighters can stand and walk somewhere, and beside it.
#pragma once

#include "tools/map_tool/floor.h"

namespace zrv::map_tool {

// Barrels stand in the way of walkers until they blow, but belong to the match: here they are put up for all
// that follows.
void add_barrels(ZrvArena& arena);

// Whether somebody gets straight from one place to the other on foot.
bool walks(const ZrvArena& arena, const Vec3& from, const Vec3& to);

// Whether one gets there and back on foot, also without keeping to the line: no wall or fall is beside it.
bool is_way(const ZrvArena& arena, const Vec3& a, const Vec3& b);

// Whether somebody who stands there gets straight on to a node of the routes. On an edge, and where he got by
// a fall, he may fall.
bool joins(const ZrvArena& arena, const Floor::Spot& spot, const Vec3& node);

// Whether a step to some side would be a fall.
bool beside_fall(const ZrvArena& arena, const Vec3& feet);

// Half of the free width around a place, in a few steps; 0 beside a wall or a fall.
double room(const ZrvArena& arena, const Vec3& feet);

}  // namespace zrv::map_tool
