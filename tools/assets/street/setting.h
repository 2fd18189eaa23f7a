// What makes one map look unlike the others.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "assets/street/scene.h"
#include "sim/map/arena.h"

namespace zrv::assets {

struct Setting {
  enum class Edge { bare, windows, shops, neon };  // what is on the outer walls
  enum class Beyond { city, rails, harbour, roofs, ceiling };
  enum class Rooms { homes, stores, bars, shops };  // what houses are furnished as

  std::string_view map;
  Look ground;
  std::uint32_t ground_tint;
  Look wall;  // the outer ones
  std::uint32_t wall_tint;
  Edge edge;
  Beyond beyond;
  Look house;  // walls of houses that can be entered; they bring their own colours
  std::uint32_t lamp, other_lamp;
  float lamp_height, lamp_energy;  // of the lanterns over the open ground
  bool laundry;                    // on lines between and behind the houses
  Rooms rooms;
};

// The colours of neighbouring neon tubes.
Look tube_light(int number);

// Null for a map that is dressed by hand.
const Setting* setting_of(std::string_view map);

// The parts of a scene that go by the setting.
void add_lot(Scene& scene, const ZrvMapData& map, const Setting& setting);  // ground, lanes, tracks
// Dark squares on their corners in a polished floor between two corners of the plan, `apart` metres.
void add_inlays(Scene& scene, const std::string& node, glm::vec2 low, glm::vec2 high, float y, float apart);
void add_open_houses(Scene& scene, const ZrvArena& arena, const Setting& setting);
// How much room there is along a wall.
struct WallSpace {
  float length, height;
  float corner = 0;   // things move up to it: -1 or 1, the end that is one; 0: neither or both
  bool outer = true;  // with the street behind it
};
// `wall` stands on the floor under the middle of the space, z into the room. The sponsors' boards stay free.
void furnish_wall(Scene& scene, const glm::mat4& wall, const WallSpace& space, Setting::Rooms rooms,
                  int number, std::span<const MapBrand> boards = {});
void add_laundry(Scene& scene, const ZrvArena& arena);
void add_lanterns(Scene& scene, const ZrvArena& arena, const Setting& setting);
void add_names(Scene& scene, std::string_view map);
void add_horizon(Scene& scene, const ZrvMapData& map, const Setting& setting);

}  // namespace zrv::assets
