// Outlines moved inwards and outwards, and polygons cut into triangles.
#pragma once

#include <array>
#include <cstddef>
#include <span>
#include <vector>

#include "engine/math.h"

namespace zrv {

// The outline with each point moved away from the inside, whichever way round it runs; negative moves
// inwards.
std::vector<Vec2f> offset_outline(std::span<const Vec2f> outline, float by);
// The line with each point moved to the right of the way along it.
std::vector<Vec2f> offset_line(std::span<const Vec2f> line, float by, bool closed);

// Triangles by the indices of their corners. Works for every polygon that does not cross itself.
std::vector<std::array<std::size_t, 3>> cut_into_triangles(std::span<const Vec2f> polygon);

// The part of the polygon that lies inside of a convex one; empty when none does. Where a concave polygon
// falls apart, its parts stay joined along the edge.
std::vector<Vec2f> cut_to(std::span<const Vec2f> polygon, std::span<const Vec2f> convex);

}  // namespace zrv
