#include "sim/map/maps.h"

#include <algorithm>

#include "base/json.h"
#include "base/log.h"
#include "base/resources.h"
#include "sim/map/parse_map.h"

namespace zrv {

namespace {

constexpr std::string_view REGISTRY = "Content/Maps/maps.json";
constexpr std::string_view DEFAULT_NAME = "The Block";

std::string path_for(std::string_view id, std::string_view ending) {
  return "Content/Maps/" + std::string(id) + std::string(ending);
}

std::vector<std::string> read_registry(const Resources& resources) {
  const auto file = resources.read_json(REGISTRY);
  const Json* list = file ? &field(*file, "maps") : nullptr;
  if (!list || !list->is_array()) return {std::string(ZrvMaps::DEFAULT)};
  std::vector<std::string> ids;
  for (const Json& entry : *list)
    ids.push_back(entry.is_string() ? entry.get<std::string>() : to_text(entry));
  return ids;
}

RouteGraph load_routes(const Resources& resources, const std::string& path, const Vec2& half) {
  auto graph = RouteGraph::parse(resources.read_json(path).value_or(Json()), half);
  if (graph) return std::move(*graph);
  log_error(graph.code());
  return {};
}

std::optional<ZrvCoverMap> load_cover(const Resources& resources, const std::string& id) {
  const std::string path = path_for(id, ".cover.json");
  std::string error = "missing";
  std::optional<ZrvCoverMap> cover;
  if (resources.exists(path)) cover = ZrvCoverMap::parse(resources.read_json(path).value_or(Json()), error);
  if (!cover) log_error("Invalid cover graph for " + id + ": " + error);
  return cover;
}

MapEnvironment load_environment(const Resources& resources, const std::string& id) {
  const std::string path = path_for(id, ".environment.json");
  if (!resources.exists(path)) return {};
  auto environment = parse_environment(resources.read_json(path).value_or(Json()));
  if (!environment) log_error("Invalid environment file for " + id);
  return environment.value_or(MapEnvironment{});
}

void load_companions(const Resources& resources, const Json& file, ZrvMapData& map) {
  const auto optional_file = [&](std::string_view ending) {
    return resources.read_json(path_for(map.id, ending)).value_or(Json());
  };
  const std::string routes = read_text(field(file, "routes")).value_or(path_for(map.id, ".nav.json"));
  map.routes = load_routes(resources, routes, map.half);
  map.cover = load_cover(resources, map.id);
  map.heavy = parse_heavy(optional_file(".heavy.json"), map.id);
  map.powerups = parse_powerups(optional_file(".powerups.json"), map.id);
  map.environment = load_environment(resources, map.id);
}

}  // namespace

ZrvMaps::ZrvMaps(const Resources& resources) : resources_(resources), ids_(read_registry(resources)) {}

bool ZrvMaps::valid(std::string_view id) const {
  return std::ranges::find(ids_, id) != ids_.end();
}

bool ZrvMaps::valid(const Json& id) const {
  return id.is_string() && valid(std::string_view(id.get_ref<const std::string&>()));
}

std::string ZrvMaps::resolve(std::string_view id) const {
  return std::string(valid(id) ? id : DEFAULT);
}

std::string ZrvMaps::normalize_map(std::string_view id) const {
  const bool known = valid(id) || std::ranges::find(ZrvModes::MAP_IDS, id) != ZrvModes::MAP_IDS.end();
  return std::string(known ? id : DEFAULT);
}

const ZrvMapData* ZrvMaps::load_map(std::string_view id) const {
  if (!valid(id)) return nullptr;
  const std::string key(id);
  if (const auto known = cache_.find(key); known != cache_.end()) return known->second.get();
  const Json file = resources_.read_json(path_for(id, ".json")).value_or(Json());
  auto map = parse_map(file, id);
  if (!map || map->id != id) {
    log_error("Invalid map data " + key + ": " + std::string(map.code()));
    return nullptr;
  }
  load_companions(resources_, file, *map);
  return (cache_[key] = std::make_unique<const ZrvMapData>(std::move(*map))).get();
}

std::string ZrvMaps::display_name(std::string_view id) const {
  const ZrvMapData* map = load_map(resolve(id));
  return map ? map->title : std::string(DEFAULT_NAME);
}

}  // namespace zrv
