// One map with the files beside it: parsed once, shared by all matches, never changed.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/math.h"
#include "sim/map/cover_map.h"
#include "sim/map/routes.h"
#include "sim/rules/modes.h"

namespace zrv {

struct MapRect {
  double x = 0.0;  // west edge
  double z = 0.0;  // north edge
  double width = 0.0;
  double depth = 0.0;
};

enum class Compass : std::uint8_t { north, south, east, west };
constexpr std::array<std::string_view, 4> names_of(Compass) {
  return {"north", "south", "east", "west"};
}

struct MapDoor {
  Compass side = Compass::south;
  int slot = 0;  // the opening's middle is 1 + 2 * slot metres along the wall
  double width = 1.7;
};

struct MapBuilding {
  MapRect rect;
  int floors = 1;
  double storey = 3.0;
  std::string color = "526476";
  double ceiling = 3.0;
  double door_height = 2.6;
  std::vector<MapDoor> doors;
  bool roof = true;
  std::optional<Compass> stairs;  // east or west
  bool stairs_flip = false;

  double height() const { return floors * storey; }
};

struct MapSolid {
  bool ramp = false;
  std::string name;
  std::string color = "444444";
  Vec3 a{0.0};  // box: centre; ramp: one end of the top's middle line
  Vec3 b{0.0};  // box: size; ramp: the other end
  double yaw = 0.0;
  double width = 1.6;
};

struct MapZone {
  Vec3 at{0.0};
  std::string label;
  std::string title;
  std::string landmark;  // what stands there, as the builder of streets knows it; may be empty
};

struct MapShape {
  MapRect rect;
  std::string kind = "building";
};

// Mounted guns, belt guns and armour to pick up: at most 16 of each.
struct HeavySpots {
  struct Mounted {
    Vec3 at{0.0};
    double yaw = 0.0;
  };
  std::vector<Mounted> mounted_mg;
  std::vector<Vec3> belt_mg;
  std::vector<Vec3> armor;
};

enum class Powerup : std::uint8_t { shoes, dual };
constexpr std::array<std::string_view, 2> names_of(Powerup) {
  return {"shoes", "dual"};
}

struct PowerupSpot {
  Powerup kind = Powerup::shoes;
  Vec3 at{0.0};
};

struct MapEnvironment {
  struct Route {
    Vec3 a{0.0};
    Vec3 b{0.0};
  };
  std::vector<Vec3> barrels;
  std::vector<Route> routes;
};

// The small life of the street. Maps that name none have that of the block.
struct MapAmbience {
  std::vector<Vec3> steam{{-3, 0.05, -14}, {3, 0.05, 18}, {-24, 0.05, 3}, {30, 0.05, -2}};
  std::vector<Vec3> moths{{-10.2, 4.6, -5.2}, {10.2, 4.6, 5.2}};
  std::string flicker = "Neon_PAWN";  // a sign's node in the scene
};

// A board that shows a sponsor.
struct MapBrand {
  std::string brand;  // its id in Content/brand-placements.json
  Vec3 at{0.0};       // its middle
  Vec2 size{0.0};
  double yaw = 0.0;   // degrees; it faces +z at 0
  bool flat = false;  // lies face up
};

struct ZrvMapData {
  std::string id;
  std::string title;
  std::string place_name;
  std::string theme;
  Vec2 half{0.0};
  double wall_height = 4.0;
  std::string wall_color;
  std::string ground_color;
  std::array<MapZone, 3> zones;
  std::array<Vec3, 2> rpg_spots{};
  std::map<std::string, std::map<std::string, std::vector<Vec3>, std::less<>>, std::less<>> spawns;
  std::vector<MapBuilding> buildings;
  std::vector<MapSolid> solids;
  bool driveby_along_x = false;  // else the street runs along z
  std::array<double, 2> driveby_lanes{-3.0, 3.0};
  double driveby_clamp = 30.0;
  std::string scene_path;
  std::vector<MapShape> minimap_shapes;
  MapAmbience ambience;
  std::vector<MapBrand> brands;  // the entries "brand" of the file's "deco"

  // From the files beside the map; a missing or refused one leaves its part empty.
  RouteGraph routes;
  std::optional<ZrvCoverMap> cover;
  HeavySpots heavy;
  std::vector<PowerupSpot> powerups;  // four or none
  MapEnvironment environment;

  std::vector<Vec3> spawn_points(std::string_view mode, std::string_view group) const;
  // The titles are empty for an index outside 0 to 2.
  std::string_view zone_title(int index) const;
  std::string_view zone_name(int index) const;
  bool zone_contains(const Vec3& position, int index) const;
  // Online play needs exactly four barrels: clients refuse any other state.
  bool playable_online() const { return environment.barrels.size() == 4; }

  // A point in a map file: three finite numbers within ±1000.
  static bool vec_ok(const Json& value);
  static Vec3 vec(const Json& value);
};

}  // namespace zrv
