// The solids that assets are put together from. All are closed unless said otherwise, sit around the
// origin and come without normals: run `shaded` over the finished part.
#pragma once

#include <functional>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <span>
#include <vector>

#include "assets/lib/mesh.h"

namespace zrv::assets {

Mesh box(glm::vec3 size);
// A box whose edges are cut off at 45 degrees, `bevel` metres wide.
Mesh bevelled_box(glm::vec3 size, float bevel);
// A cone that stands on y = 0 and reaches to `height`; radii may be zero.
Mesh cone(float bottom, float top, float height, int sides);
inline Mesh cylinder(float radius, float height, int sides) {
  return cone(radius, radius, height, sides);
}
Mesh ball(glm::vec3 radii, int around, int up);
// Turns a profile of (radius, height), bottom to top, around the y axis. Uv: around, along.
Mesh lathe(std::span<const glm::vec2> profile, int sides);

// A flat outline in x and y, counter-clockwise, any simple polygon, given depth along z with both caps.
// The caps are drawn in by `bevel` over the same depth, in so many steps of a quarter circle.
Mesh extruded(std::span<const glm::vec2> outline, float depth, float bevel = 0, int steps = 1);

// A skin over rings of equally many points each, first to last; rings run counter-clockwise seen from the
// last ring. Uv: around, along. Caps close the ends with a fan.
enum class Caps { none, first, last, both };
Mesh loft(const std::vector<std::vector<glm::vec3>>& rings, Caps caps = Caps::both);

// A round pipe along a path.
Mesh pipe(std::span<const glm::vec3> path, float radius, int sides);

// Triangles of a simple polygon, counter-clockwise in and out.
std::vector<std::uint32_t> triangulated(std::span<const glm::vec2> outline);

}  // namespace zrv::assets
