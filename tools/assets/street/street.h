// The parts of a city block at night. Each adds what it is named after to the scene. Each node costs draw
// calls of its own, so there are few: "Things" throw shadows, "Street" is what glows or hangs flat, "Ground"
// and "Markings" lie on the ground and show its baked light, "Batch_brands" can be hidden.
#pragma once

#include "assets/street/scene.h"
#include "base/json_fwd.h"
#include "sim/map/arena.h"

namespace zrv::assets {

struct HouseFace {
  glm::mat4
      frame;  // x along the face, y up, z outwards; its origin lies on the ground under the face's middle
  float width;
};
// The four faces of a house on this ground plan: south, north, east, west.
std::array<HouseFace, 4> faces_of(const MapRect& rect);

// A flat picture facing +z around the origin; `part` is left, top, width, height in the sheet.
Mesh decal(glm::vec2 size, glm::vec4 part);

void add_ground(Scene& scene, const ZrvMapData& map);
void add_boundary(Scene& scene, const ZrvMapData& map);
void add_houses(Scene& scene, const ZrvArena& arena);  // decks, fire escapes, lit windows
// What stands beyond the walls.
void add_skyline(Scene& scene);
void add_lamps(Scene& scene, const ZrvMapData& map);
void add_signs(Scene& scene, const ZrvMapData& map);
// The sponsors' boards that the map asks for, as meshes that the game can hide.
void add_boards(Scene& scene, const Json& deco, const Json& brands);
void add_murals(Scene& scene, const ZrvMapData& map);
void add_solid(Scene& scene, const ArenaPiece& piece);

// Last: needs all lamps.
void add_ground_light(Scene& scene, const ZrvArena& arena);

// A parked car, `size` long (x), high and wide, wheels on the ground at y = 0.
void add_car(Scene& scene, const glm::mat4& at, glm::vec3 size, glm::vec4 paint);

}  // namespace zrv::assets
