// The parts of a city block at night. Each adds what it is named after to the scene. Each node costs draw
// calls of its own, so there are few: "Things" throw shadows, "Street" is what glows or hangs flat, "Ground"
// and "Markings" lie on the ground and show its baked light, "Batch_brands" can be hidden, and wet ground
// mirrors "Towers".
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
// The same with left, top, right and bottom, as lit windows are told.
Mesh picture(glm::vec2 size, glm::vec4 part);
// What is seen of a box that runs up a wall, from frame to frame: its front and its two sides.
Mesh before_wall(const Mesh& box);
// Adds a framed window that stands on the middle of its sill; some are dark. `number` decides which.
void add_window(Scene& scene, const glm::mat4& at, glm::vec2 size, int number);
// What lies between two heights and two places along a face.
struct Stretch {
  float from, to, low, high;

  float middle() const { return (from + to) / 2; }
  float length() const { return to - from; }
};
struct Opening {
  glm::vec2 middle, size;
};
// A wall behind the plane of `at`, with openings in rows. Its other sides are left out unless it has doors.
void add_pierced_wall(Scene& scene, Look look, const glm::mat4& at, const Stretch& wall, float thick,
                      glm::vec4 colour, std::vector<Opening> openings, bool has_doors = false);
// Adds what a shop shows, lit: a room behind the plane of `at`, around its middle, with the foremost things
// halfway.
void add_display(Scene& scene, const glm::mat4& at, glm::vec2 size, float deep, int number);
// A lit shop behind an opening of its wall, around its middle, and the frame.
void add_shop_window(Scene& scene, const glm::mat4& at, glm::vec2 size, float deep, int number);

// A flat piece lying just above the ground. The second `coat` goes over the first.
void paint(Scene& scene, glm::vec2 middle, glm::vec2 size, std::uint32_t colour, float yaw = 0, int coat = 0);
void spread_ground(Scene& scene, Look look, std::uint32_t colour);
void mark_zone(Scene& scene, const ZrvMapData& map, const MapZone& zone);  // where it lies outdoors
// Whether a house stands over this place of the ground plan.
bool is_indoors(const ZrvMapData& map, glm::vec2 at);

void add_ground(Scene& scene, const ZrvMapData& map);
void add_boundary(Scene& scene, const ZrvMapData& map);
void add_houses(Scene& scene, const ZrvArena& arena);  // decks, fire escapes, lit windows
// What stands beyond the walls.
void add_skyline(Scene& scene);
// Tall houses that fade into the mist, the first of them so far away.
void add_towers(Scene& scene, float nearest);
void add_tower(Scene& scene, const glm::mat4& at, glm::vec3 size, int number);
void add_lamps(Scene& scene, const ZrvMapData& map);
void add_signs(Scene& scene, const ZrvMapData& map);
// The sponsors' boards, as meshes that the game can hide.
void add_boards(Scene& scene, const ZrvMapData& map, const Json& brands);
void add_landmarks(Scene& scene, const ZrvMapData& map);
// Whose side is whose, on the walls behind the crews' first places.
void add_murals(Scene& scene, const ZrvMapData& map);
// Whether cars leave the map at this place of the ground plan, or right before it: there the outer walls are
// open.
bool in_gate(const ZrvMapData& map, glm::vec2 at);
// Whether a mural or a sponsor's board hangs within `reach` of the place.
bool wall_is_taken(const ZrvMapData& map, glm::vec3 place, float reach);
void add_solid(Scene& scene, const ArenaPiece& piece, int number);  // among those of its name

// Comes last, as it needs all lamps.
void add_ground_light(Scene& scene, const ZrvArena& arena);

// A parked car, `size` long (x), high and wide, wheels on the ground at y = 0.
void add_car(Scene& scene, const glm::mat4& at, glm::vec3 size, glm::vec4 paint);

}  // namespace zrv::assets
