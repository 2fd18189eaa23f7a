// One solid box of the map while its look is built.
#pragma once

#include "assets/street/street.h"

namespace zrv::assets {

// The frame stands on the ground under the middle of the box, x along its length.
struct Prop {
  Scene& scene;
  glm::mat4 at;
  glm::vec3 size;
  glm::vec4 colour;
  int number = 0;  // how many of its kind the map has named before it

  void put(Look look, Mesh mesh, glm::vec3 where, glm::vec4 paint, float yaw = 0) const {
    scene.add("Things", look, coloured(std::move(mesh), paint), at * moved_to(where, yaw));
  }
  void block(Look look, glm::vec3 extent, glm::vec3 where, glm::vec4 paint, float bevel = 0) const {
    put(look, bevel > 0 ? bevelled_box(extent, bevel) : box(extent), where, paint);
  }
};

// One of its sides. What lies flat on it has two triangles: maps are full of vehicles, and phones download
// them all.
struct Flank {
  const Prop& of;
  glm::mat4 frame;  // on the ground below the side, x to the right for whoever looks at it, z towards him

  void sheet(Look look, glm::vec2 size, glm::vec2 middle, glm::vec4 paint, float off = 0.006f) const;
  // A strip from one place to another.
  void strip(Look look, glm::vec2 from, glm::vec2 to, float wide, glm::vec4 paint, float off = 0.008f) const;
  void block(Look look, glm::vec3 extent, glm::vec3 where, glm::vec4 paint) const;
};
Flank long_side(const Prop& p, float z);  // 1 or -1
Flank short_side(const Prop& p, float x);

// Tells things of one kind apart by where they stand; some get the same.
int place_number(const Prop& p);
// Paints the number that a container or a wagon is known by, 1.6 metres wide.
void stencil_number(const Prop& p, const glm::mat4& at);

// parked.cpp
void van(const Prop& p);

// rolling_stock.cpp
void wagon(const Prop& p);
void locomotive(const Prop& p);
void flat_wagon(const Prop& p);

// indoors.cpp
// Something on a shelf, as far as it is seen there: its front, which looks away from z = 0, its top, and its
// sides where what stands left and right of it is lower.
void ware(const Prop& p, Look look, glm::vec3 size, glm::vec3 foot, glm::vec4 paint, glm::vec2 beside = {});
// A row of them in all colours.
void goods(const Prop& p, glm::vec3 from, float length, float high, float deep, int seed);
void inner_wall(const Prop& p);
void washers(const Prop& p);
void arcade(const Prop& p);
void counter(const Prop& p);
void game_table(const Prop& p);
void vending(const Prop& p);
void shelf(const Prop& p);
void stall(const Prop& p);
void stair_house(const Prop& p);

// furniture.cpp: along a wall, z into the room; the size is what there is room for.
glm::vec4 game_screen(int which);  // in the picture of the lit windows
void slot_machines(const Prop& p, int number);
void drapes(const Prop& p, std::uint32_t colour);
void night_window(const Prop& p, std::uint32_t curtain);
void kitchen(const Prop& p, int number);
void television(const Prop& p, int number);
void wardrobe(const Prop& p, int number);
void lockers(const Prop& p, int number);
void rack(const Prop& p, int number);
void tool_wall(const Prop& p);
void clothes_rail(const Prop& p, int number);
void menu_board(const Prop& p, int number);

// roofs.cpp: on top of the box.
void dress_roof(const Prop& p);

// levels.cpp: the slopes lie in a frame of their own, z along them.
void deck(const Prop& p);
void planks(const Prop& p);
void roofed_house(const Prop& p);
void ramp(Scene& scene, const glm::mat4& slope, glm::vec3 size);
void escalator(Scene& scene, const glm::mat4& slope, glm::vec3 size);

}  // namespace zrv::assets
