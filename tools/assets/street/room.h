// One room of a house while its sides are dressed. Paint keeps its colour near the lamps and sinks into the
// dark in the corners, so that a room has a middle.
#pragma once

#include <span>
#include <vector>

#include "assets/street/setting.h"

namespace zrv::assets {

struct Room {
  Scene& scene;
  Setting::Rooms kind;
  int style;            // twins on both sides of a map have the same
  glm::vec2 low, high;  // its inner corners on the ground plan
  float ceiling;
  std::vector<glm::vec2> lamps;  // each hangs over what stands there

  // What is left of a colour at a place on one of its sides.
  float light(glm::vec3 place) const;
  void paint(Look look, Mesh mesh, const glm::mat4& at, glm::vec4 colour, bool own_uv = false) const;
};

// An open outline in x and y drawn out along z, in pieces of `each` metres. An outline that runs up faces +x,
// one that runs towards +x faces down.
Mesh drawn_out(std::span<const glm::vec2> outline, float length, float each);

// Paints a wall between two heights; `wall` stands as for `furnish_wall`.
void add_wall_paint(const Room& room, const glm::mat4& wall, float length, float low, float high);
// Puts something into each corner.
void add_corners(const Room& room);
// Beams or panels, and the lamps.
void add_ceiling(const Room& room);

}  // namespace zrv::assets
