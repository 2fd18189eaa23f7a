#include "sim/map/map_data.h"

#include "base/json.h"

namespace zrv {

namespace {

constexpr double POINT_LIMIT = 1000.0;
constexpr double ZONE_RADIUS = 4.0;
constexpr double ZONE_BELOW = 2.5;
constexpr double ZONE_ABOVE = 3.5;

template <class Map>
const typename Map::mapped_type* find(const Map& map, std::string_view key) {
  const auto at = map.find(key);
  return at == map.end() ? nullptr : &at->second;
}

}  // namespace

bool ZrvMapData::vec_ok(const Json& value) {
  return read_vec3(value, POINT_LIMIT).has_value();
}

Vec3 ZrvMapData::vec(const Json& value) {
  return {value[0].get<double>(), value[1].get<double>(), value[2].get<double>()};
}

std::vector<Vec3> ZrvMapData::spawn_points(std::string_view mode, std::string_view group) const {
  const auto& turf = spawns.find("turf")->second;
  const auto* own = find(spawns, mode);
  const auto& sets = own ? *own : turf;
  const auto set = [&](std::string_view name) {
    const auto* points = find(sets, name);
    if (!points) points = find(turf, name);
    return points ? *points : std::vector<Vec3>{};
  };
  if (group != "all" || sets.contains(group)) return set(group);
  std::vector<Vec3> points = set("red");
  const std::vector<Vec3> blue = set("blue");
  points.insert(points.end(), blue.begin(), blue.end());
  return points;
}

std::string_view ZrvMapData::zone_title(int index) const {
  if (index < 0 || index >= static_cast<int>(zones.size())) return {};
  const MapZone& zone = zones[static_cast<std::size_t>(index)];
  return zone.title.empty() ? zone.label : zone.title;
}

std::string_view ZrvMapData::zone_name(int index) const {
  constexpr std::string_view SEPARATOR = " · ";
  const std::string_view whole = zone_title(index);
  const std::size_t at = whole.find(SEPARATOR);
  if (at == std::string_view::npos) return whole;
  const std::string_view rest = whole.substr(at + SEPARATOR.size());
  return rest.substr(0, rest.find(SEPARATOR));
}

bool ZrvMapData::zone_contains(const Vec3& position, int index) const {
  if (index < 0 || index >= static_cast<int>(zones.size()) || !finite(position)) return false;
  const Vec3 from = position - zones[static_cast<std::size_t>(index)].at;
  return from.x * from.x + from.z * from.z <= ZONE_RADIUS * ZONE_RADIUS && from.y > -ZONE_BELOW &&
         from.y < ZONE_ABOVE;
}

}  // namespace zrv
