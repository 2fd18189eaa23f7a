/*
 * Builds a ZrvMapData from a map's JSON, one section after another, and stops at the first
 * required section that is wrong. The small readers come in two kinds. Those that answer bool can
 * refuse the map, and may leave their output half filled, which is harmless because parse_map then
 * drops the whole map. Those that answer nothing, or give back a list, skip what they cannot read
 * and keep defaults, so texts, minimap shapes, ambience and brands do not stop a map from loading.
 */
#include "sim/map/parse_map.h"

#include <algorithm>

#include "base/json.h"
#include "base/text.h"

namespace zrv {

namespace {

constexpr double LIMIT = 1000.0;  // metres, for all lengths and places
constexpr double LEAST = 0.001;   // of sizes

// Each reader leaves the default in `out` for an absent key and answers false for a wrong value.
bool read(const Json& record, const char* key, double min, double max, double& out) {
  const Json& value = field(record, key);
  if (value.is_null()) return true;
  const auto number = read_real(value, min, max);
  if (number) out = *number;
  return number.has_value();
}

// Texts are never a reason to refuse a map.
void read(const Json& record, const char* key, std::string& out) {
  if (auto text = read_text(field(record, key))) out = std::move(*text);
}

bool read(const Json& value, Vec3& out) {
  const auto point = read_vec3(value, LIMIT);
  if (point) out = *point;
  return point.has_value();
}

// The point is appended before it is read, so after a false the list ends in an unread one.
// Callers must throw the list away then.
bool read_points(const Json& list, std::vector<Vec3>& out) {
  if (!list.is_array()) return false;
  for (const Json& value : list)
    if (!read(value, out.emplace_back())) return false;
  return true;
}

// The order is [x, z, width, depth], with x and z the corner of least x and z. Sizes start at
// LEAST, so a rectangle is not flat or turned inside out, and `out` changes only when all four
// numbers are good.
bool read_rect(const Json& value, MapRect& out) {
  if (!value.is_array() || value.size() != 4) return false;
  const auto x = read_real(value[0], -LIMIT, LIMIT), z = read_real(value[1], -LIMIT, LIMIT);
  const auto width = read_real(value[2], LEAST, LIMIT), depth = read_real(value[3], LEAST, LIMIT);
  if (!x || !z || !width || !depth) return false;
  out = {*x, *z, *width, *depth};
  return true;
}

// Half extents, so 20 to 80 here means a map 40 to 160 metres across. There is no default: an
// absent value is refused too. The z half is kept in the vector's y.
bool read_half(const Json& value, Vec2& out) {
  if (!value.is_array() || value.size() != 2) return false;
  const auto x = read_real(value[0], 20.0, 80.0), z = read_real(value[1], 20.0, 80.0);
  if (!x || !z) return false;
  out = {*x, *z};
  return true;
}

bool read_zones(const Json& list, std::array<MapZone, 3>& out) {
  if (!list.is_array() || list.size() != out.size()) return false;
  for (std::size_t i = 0; i < out.size(); ++i) {
    // Only the place is required; the three texts keep their defaults when absent.
    if (!read(field(list[i], "at"), out[i].at)) return false;
    read(list[i], "label", out[i].label);
    read(list[i], "title", out[i].title);
    read(list[i], "landmark", out[i].landmark);
  }
  return true;
}

bool read_spawns(const Json& modes, ZrvMapData& map) {
  if (!modes.is_object()) return false;
  for (const auto& [mode, groups] : modes.items()) {
    if (!groups.is_object()) return false;
    // Modes and groups are entered under whatever names the file uses, even with no points in
    // them. Whether there are enough points is tested afterwards, and for turf alone.
    auto& sets = map.spawns[mode];
    for (const auto& [group, points] : groups.items())
      if (!read_points(points, sets[group])) return false;
  }
  return true;
}

// Needs the spawns already read. A missing mode or team counts as too few, just like a list of
// three.
bool enough_turf_spawns(const ZrvMapData& map) {
  const auto turf = map.spawns.find("turf");
  if (turf == map.spawns.end()) return false;
  return std::ranges::all_of(std::array{"red", "blue"}, [&](const char* team) {
    const auto set = turf->second.find(team);
    return set != turf->second.end() && set->second.size() >= 4;
  });
}

// [side, slot] or [side, slot, width]
bool read_door(const Json& value, MapDoor& out) {
  if (!value.is_array() || value.size() < 2 || value.size() > 3) return false;
  const auto name = read_text(value[0]);
  const auto side = name ? from_text<Compass>(*name) : std::nullopt;
  const auto slot = read_whole(value[1], 0, 1000);
  // Without a third value the default width of MapDoor holds. `width` is an optional, so the test
  // below asks whether there is a number, and a width of 0 passes.
  const auto width = value.size() == 3 ? read_real(value[2], 0.0, LIMIT) : out.width;
  if (!side || !slot || !width) return false;
  out = {*side, static_cast<int>(*slot), *width};
  return true;
}

bool read_building(const Json& entry, MapBuilding& out) {
  const auto floors = read_whole(field(entry, "floors"), 1, 100);
  if (!floors || !read_rect(field(entry, "rect"), out.rect)) return false;
  out.floors = static_cast<int>(*floors);
  read(entry, "col", out.color);
  out.roof = read_bool(field(entry, "roof")).value_or(true);
  out.stairs_flip = read_bool(field(entry, "stairs_flip")).value_or(false);
  std::string stairs;
  read(entry, "stairs", stairs);
  // Any text other than "east" means west. An absent or unreadable value leaves the text empty,
  // and the house gets no stairs.
  if (!stairs.empty()) out.stairs = stairs == "east" ? Compass::east : Compass::west;
  // A fire escape needs a run to climb on.
  if (out.stairs && out.rect.depth < 1.0) return false;
  const Json& doors = field(entry, "doors");
  // A house without a door list is fine, but a list of the wrong type refuses the map, as does one
  // wrong door.
  if (!doors.is_null() && !doors.is_array()) return false;
  for (const Json& door : doors)
    if (!read_door(door, out.doors.emplace_back())) return false;
  return read(entry, "storey", 0.5, 100.0, out.storey) && read(entry, "ceiling", 0.0, LIMIT, out.ceiling) &&
         read(entry, "door_height", 0.0, LIMIT, out.door_height);
}

// Ramps and boxes share the fields a and b. For a ramp they are its two ends, for a box `c` and
// the size `s`. So b is tested differently at the end: a box of size 4, 0, 2 is refused for its 0,
// while a ramp may end at any height as long as its ends lie apart on the ground.
bool read_solid(const Json& entry, MapSolid& out) {
  const auto kind = read_text(field(entry, "t"));
  if (kind != "box" && kind != "ramp") return false;
  out.ramp = kind == "ramp";
  out.name = out.ramp ? "Ramp" : "Solid";
  read(entry, "n", out.name);
  read(entry, "col", out.color);
  if (!read(field(entry, out.ramp ? "a" : "c"), out.a) || !read(field(entry, out.ramp ? "b" : "s"), out.b))
    return false;
  if (!read(entry, "yaw", -LIMIT, LIMIT, out.yaw) || !read(entry, "w", LEAST, LIMIT, out.width)) return false;
  // An upright ramp has no direction for its width.
  return out.ramp ? flat_distance(out.a, out.b) > LEAST : std::min({out.b.x, out.b.y, out.b.z}) >= LEAST;
}

template <class T>
bool read_all(const Json& list, bool (*read_entry)(const Json&, T&), std::vector<T>& out) {
  // An absent list is an empty one. Otherwise reading stops at the first wrong entry, and that
  // entry refuses the whole map.
  if (list.is_null()) return true;
  if (!list.is_array()) return false;
  return std::ranges::all_of(list, [&](const Json& entry) { return read_entry(entry, out.emplace_back()); });
}

bool read_driveby(const Json& street, ZrvMapData& map) {
  if (street.is_null()) return true;
  if (!street.is_object()) return false;
  std::string axis = "z";
  // An absent axis, or one that is no text, leaves "z" standing, while any text other than "x" or
  // "z" refuses the map.
  read(street, "axis", axis);
  if (axis != "x" && axis != "z") return false;
  map.driveby_along_x = axis == "x";
  if (const Json& lanes = field(street, "lanes"); !lanes.is_null()) {
    if (!lanes.is_array() || lanes.size() != 2) return false;
    for (std::size_t i = 0; i < 2; ++i) {
      const auto lane = read_real(lanes[i], -40.0, 40.0);
      if (!lane) return false;
      map.driveby_lanes[i] = *lane;
    }
  }
  return read(street, "clamp", 0.0, LIMIT, map.driveby_clamp);
}

std::vector<MapShape> read_shapes(const Json& list) {
  std::vector<MapShape> shapes;
  if (!list.is_array()) return shapes;
  for (const Json& entry : list) {
    MapShape shape;
    if (!read_rect(field(entry, "rect"), shape.rect)) continue;
    read(entry, "kind", shape.kind);
    shapes.push_back(std::move(shape));
  }
  return shapes;
}

std::vector<Vec3> read_valid_points(const Json& list) {
  std::vector<Vec3> points;
  // Unlike read_points, a list of the wrong type gives no points and a wrong point is passed over,
  // so the ambience cannot fail.
  if (!list.is_array()) return points;
  for (const Json& value : list)
    if (Vec3 point; read(value, point)) points.push_back(point);
  return points;
}

void read_ambience(const Json& record, MapAmbience& out) {
  // An absent or empty record keeps the defaults. Any other replaces both point lists, so a record
  // that holds nothing but "flicker" leaves steam and moths empty.
  if (!record.is_object() || record.empty()) return;
  out.steam = read_valid_points(field(record, "steam"));
  out.moths = read_valid_points(field(record, "moths"));
  read(record, "flicker", out.flicker);
}

// What the street is dressed with is never a reason to refuse a map.
std::vector<MapBrand> read_brands(const Json& deco) {
  std::vector<MapBrand> brands;
  if (!deco.is_array()) return brands;
  for (const Json& entry : deco) {
    if (field(entry, "k") != "brand") continue;
    MapBrand brand;
    read(entry, "brand", brand.brand);
    const Json& size = field(entry, "size");
    if (!size.is_array() || size.size() != 2 || !read(field(entry, "at"), brand.at)) continue;
    const auto width = read_real(size[0], LEAST, LIMIT), height = read_real(size[1], LEAST, LIMIT);
    // A wrong yaw drops this brand, an absent one keeps the default.
    if (!width || !height || !read(entry, "yaw", -LIMIT, LIMIT, brand.yaw)) continue;
    brand.size = {*width, *height};
    brand.flat = field(entry, "flat") == true;
    brands.push_back(std::move(brand));
  }
  return brands;
}

// The order matters, since later defaults are made of earlier values: the title falls back to the
// file's id, and the place name to the title in upper case. With the title "Dock Row" and no place
// name it becomes "DOCK ROW". The scene path is made of the id asked for instead, so "dock" gives
// "Art/Maps/dock/dock.scn".
void read_texts(const Json& file, std::string_view id, ZrvMapData& map) {
  map.theme = "night";
  map.wall_color = "5b6670";
  map.ground_color = "26343d";
  map.scene_path = "Art/Maps/" + std::string(id) + "/" + std::string(id) + ".scn";
  read(file, "id", map.id);
  map.title = map.id;
  read(file, "title", map.title);
  map.place_name = upper_case(map.title);
  read(file, "place_name", map.place_name);
  read(file, "theme", map.theme);
  read(file, "wall_color", map.wall_color);
  read(file, "ground_color", map.ground_color);
  read(file, "scene", map.scene_path);
}

}  // namespace

Result<ZrvMapData> parse_map(const Json& file, std::string_view id) {
  if (read_real(field(file, "schema_version"), 1.0, 1.0) != 1.0) return Failure{"schema"};
  ZrvMapData map;
  read_texts(file, id, map);
  if (!read_half(field(file, "half"), map.half)) return Failure{"half"};
  // A wrong height does not refuse the map, unlike a wrong half: the default stays.
  map.wall_height = read_real(field(file, "wall_height"), LEAST, LIMIT).value_or(map.wall_height);
  if (!read_zones(field(file, "zones"), map.zones)) return Failure{"zones"};
  std::vector<Vec3> rpg;
  if (!read_points(field(file, "rpg"), rpg) || rpg.size() != 2) return Failure{"rpg"};
  map.rpg_spots = {rpg[0], rpg[1]};
  if (!read_spawns(field(file, "spawns"), map)) return Failure{"spawns"};
  // Must follow read_spawns, which fills what is counted here.
  if (!enough_turf_spawns(map)) return Failure{"turf_spawns"};
  if (!read_all(field(file, "buildings"), read_building, map.buildings)) return Failure{"building"};
  if (!read_all(field(file, "solids"), read_solid, map.solids)) return Failure{"solid"};
  if (!read_driveby(field(file, "driveby"), map)) return Failure{"driveby"};
  map.minimap_shapes = read_shapes(field(file, "minimap_shapes"));
  read_ambience(field(file, "ambient"), map.ambience);
  map.brands = read_brands(field(file, "deco"));
  return map;
}

}  // namespace zrv
