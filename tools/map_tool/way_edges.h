// Which nodes of a map's ways are joined, and which hang together.
#pragma once

#include "tools/map_tool/ways.h"

namespace zrv::map_tool {

inline constexpr double LONGEST_EDGE = 9.0;

// Joins all nodes that see each other, but for those beside which a way is hardly longer.
std::vector<std::pair<int, int>> find_edges(const ZrvArena& arena, const std::vector<Vec3>& nodes);

// Metres from one node to each over the edges; infinite where none lead.
std::vector<double> way_lengths(const Ways& ways, std::size_t node);

// Tells of each node whether it hangs together with the given one, or belongs to the largest part that does.
std::vector<bool> part_of(const Ways& ways, std::size_t node);
std::vector<bool> largest_part(const Ways& ways);

}  // namespace zrv::map_tool
