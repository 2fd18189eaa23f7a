/*
 * Turns the JSON that lies beside a map into plain lists of places, with a different strictness
 * for each kind. parse_heavy drops wrong entries one by one and then cuts its lists to MAX_HEAVY.
 * parse_powerups gives its whole list or an empty one, and parse_environment gives nothing once a
 * single barrel or route is wrong. valid_points serves both the lenient and the strict reader: the
 * strict one compares counts to learn whether anything was dropped.
 */
#include <algorithm>
#include <cmath>

#include "base/json.h"
#include "base/log.h"
#include "sim/map/parse_map.h"

namespace zrv {

namespace {

// Clients refuse a state with more entries of one kind.
constexpr std::size_t MAX_HEAVY = 16;
constexpr double DEGREE = PI / 180.0;
constexpr double MAX_DEGREES = 1000.0;

std::vector<Vec3> valid_points(const Json& list) {
  std::vector<Vec3> points;
  if (!list.is_array()) return points;
  for (const Json& value : list)
    if (ZrvMapData::vec_ok(value)) points.push_back(ZrvMapData::vec(value));
  return points;
}

template <class T>
void limit(std::vector<T>& list, std::string_view what, std::string_view id) {
  if (list.size() <= MAX_HEAVY) return;
  log_error("Too many " + std::string(what) + " in " + std::string(id) + ": the rest is left out");
  list.resize(MAX_HEAVY);
}

}  // namespace

HeavySpots parse_heavy(const Json& file, std::string_view id) {
  HeavySpots spots;
  const auto version = read_real(field(file, "schema_version"), 1.0, 2.0);
  // Takes 1.0 up to but not including 2.0, so 1.5 still reads while 2.0 gives empty lists.
  if (!version || *version >= 2.0) return spots;
  if (const Json& mounted = field(file, "mounted_mg"); mounted.is_array())
    for (const Json& entry : mounted) {
      const Json& at = field(entry, "at");
      const auto yaw = read_real(field(entry, "yaw"), -MAX_DEGREES, MAX_DEGREES);
      if (ZrvMapData::vec_ok(at) && yaw)
        spots.mounted_mg.push_back({ZrvMapData::vec(at), wrap_angle(*yaw * DEGREE)});
    }
  spots.belt_mg = valid_points(field(file, "belt_mg"));
  spots.armor = valid_points(field(file, "armor"));
  // Cut after the wrong entries are gone, so those use up no places: of 20 belt guns with 5 wrong
  // ones, 15 stay and nothing is logged.
  limit(spots.mounted_mg, "turrets", id);
  limit(spots.belt_mg, "belt guns", id);
  limit(spots.armor, "armour spots", id);
  return spots;
}

std::vector<PowerupSpot> parse_powerups(const Json& file, std::string_view id) {
  const Json& list = field(file, "spots");
  if (read_real(field(file, "schema_version"), 1.0, 1.0) != 1.0 || read_text(field(file, "map")) != id ||
      !list.is_array() || list.size() != 4)
    return {};
  std::vector<PowerupSpot> spots;
  for (const Json& entry : list) {
    const auto name = read_text(field(entry, "kind"));
    const auto kind = name ? from_text<Powerup>(*name) : std::nullopt;
    if (!kind || !ZrvMapData::vec_ok(field(entry, "at"))) return {};
    spots.push_back({*kind, ZrvMapData::vec(field(entry, "at"))});
  }
  return spots;
}

std::optional<MapEnvironment> parse_environment(const Json& file) {
  const Json &barrels = field(file, "barrels"), &routes = field(file, "routes");
  if (!barrels.is_array() || !routes.is_array()) return std::nullopt;
  MapEnvironment result;
  result.barrels = valid_points(barrels);
  if (result.barrels.size() != barrels.size()) return std::nullopt;
  for (const Json& route : routes) {
    const std::vector<Vec3> ends = valid_points(route);
    // Both counts are needed: three entries with one wrong leave two ends, and then route.size()
    // is what refuses them. The counts come first so that ends[0] and ends[1] exist when the
    // distance is taken.
    if (ends.size() != 2 || route.size() != 2 || flat_distance(ends[0], ends[1]) < 1.0) return std::nullopt;
    result.routes.push_back({ends[0], ends[1]});
  }
  return result;
}

}  // namespace zrv
