#include "tools/map_tool/checks.h"

#include <algorithm>
#include <array>
#include <cstdio>

#include "sim/bots/tuning.h"
#include "sim/heavy/geometry.h"
#include "tools/map_tool/gun_power.h"
#include "tools/map_tool/passage.h"

namespace zrv::map_tool {

namespace {

constexpr double LANE_HALF = 0.9;  // of a car that drives by
constexpr double KERB = 1.8;       // from the lane's middle to where homies get out
constexpr double KERB_BEYOND = 1.4;
constexpr double TRUCK_BEYOND = 2.5;

std::string place(const Vec3& at) {
  std::array<char, 64> text;
  std::snprintf(text.data(), text.size(), " at %.2f %.2f %.2f", at.x, at.y, at.z);
  return text.data();
}

class Checker {
 public:
  Checker(const ZrvArena& arena, const Floor& floor) : arena_(arena), map_(arena.map()), floor_(floor) {}

  std::vector<std::string> run() {
    for (const Vec3& at : floor_.escapes()) fault("a fighter can leave the map" + place(at));
    check_spawns();
    check_heights();
    check_places();
    check_storeys();
    check_street();
    check_routes();
    check_cover();
    check_heavy();
    check_environment();
    return std::move(faults_);
  }

 private:
  void fault(std::string text) { faults_.push_back(std::move(text)); }

  bool is_free(const Vec3& low, const Vec3& high) const {
    return !arena_.world().box_overlaps(high - low, 0.0, (low + high) / 2.0, WORLD_LAYER);
  }

  void check_spawn(const Vec3& at) {
    if (arena_.world().capsule_overlaps(0.35, 1.8, at + UP * 0.95, WORLD_LAYER))
      fault("spawn point in a solid" + place(at));
    else if (!floor_.at(at))
      fault("spawn point without floor" + place(at));
  }

  void check_spawns() {
    for (const auto& [mode, groups] : map_.spawns)
      for (const auto& [group, points] : groups)
        for (std::size_t i = 0; i < points.size(); ++i) {
          check_spawn(points[i]);
          for (std::size_t k = 0; k < i; ++k)
            if (glm::length(points[i] - points[k]) <= 1.0) fault("spawn points too close" + place(points[i]));
          // Fighters look away from their own end of the map.
          if ((group == "red" && points[i].x > 0.0) || (group == "blue" && points[i].x < 0.0))
            fault("spawn point on the other team's side" + place(points[i]));
        }
    for (const char* team : {"red", "blue"})
      if (map_.spawn_points("turf", team).size() < 8)
        fault("fewer than 8 spawn points for " + std::string(team));
    check_free_for_all();
    for (const std::string_view team : {"red", "blue"})
      for (const char* mode : {"turf", "tdm"}) check_first(map_.spawn_points(mode, team), ZrvRules::MAX_TEAM);
    check_first(map_.spawn_points("ffa", "all"), ZrvRules::MAX_CORE_ACTORS);
  }

  // A match begins on the first points, and whoever had a heavy weapon at hand there would win it.
  void check_first(const std::vector<Vec3>& points, std::size_t count) {
    constexpr double AT_HAND = 5.0;
    std::vector<Vec3> weapons = map_.heavy.belt_mg;
    weapons.insert(weapons.end(), map_.rpg_spots.begin(), map_.rpg_spots.end());
    for (const auto& gun : map_.heavy.mounted_mg) weapons.push_back(gun.at);
    for (std::size_t i = 0; i < std::min(count, points.size()); ++i)
      for (const Vec3& weapon : weapons)
        if (glm::distance(points[i], weapon) < AT_HAND)
          fault("a match begins at a heavy weapon" + place(points[i]));
  }

  // A free-for-all begins on the first of its points.
  void check_free_for_all() {
    const std::vector<Vec3> points = map_.spawn_points("ffa", "all");
    if (points.size() < ZrvRules::MAX_CORE_ACTORS) return fault("fewer than 8 spawn points for everybody");
    for (std::size_t i = 0; i < ZrvRules::MAX_CORE_ACTORS; ++i)
      for (std::size_t k = 0; k < i; ++k)
        if (glm::distance(points[i], points[k]) < BotTuning::vision_metres &&
            arena_.visible_between(points[i] + UP * ZrvHeavy::STAND.eye,
                                   points[k] + UP * ZrvHeavy::STAND.shot_height))
          fault("Free For All begins in sight of an enemy" + place(points[i]));
  }

  // From a roof near the edge somebody would jump over the wall.
  void check_heights() {
    for (const MapBuilding& building : map_.buildings)
      if (building.stairs && building.rect.depth < building.height() + 0.9)
        fault("fire escape too steep" + place({building.rect.x, 0, building.rect.z}));
    for (const Floor::Spot& spot : floor_.spots()) {
      const double to_wall =
          std::min(map_.half.x - std::abs(spot.feet.x), map_.half.y - std::abs(spot.feet.z)) - 1.0;
      if (to_wall < 12.0 && spot.feet.y > map_.wall_height - 0.8)
        fault("high place near the outer wall" + place(spot.feet));
    }
  }

  bool is_reached(const Vec3& at, double reach) const {
    return std::ranges::any_of(floor_.spots(), [&](const Floor::Spot& spot) {
      return spot.access == Floor::Access::walk && glm::length(spot.feet - at) < reach;
    });
  }

  // Bots walk right up to what they want.
  void check_places() {
    const auto check = [&](const char* what, const Vec3& at) {
      if (!is_reached(at, 1.0) || arena_.world().capsule_overlaps(0.45, 1.8, at + UP, WORLD_LAYER))
        fault(std::string("nobody gets to the ") + what + place(at));
    };
    for (const MapZone& zone : map_.zones) check("zone", zone.at);
    for (const Vec3& at : map_.rpg_spots) check("launcher", at);
    for (const Vec3& at : map_.heavy.belt_mg) check("belt gun", at);
    for (const Vec3& at : map_.heavy.armor) check("armour", at);
    for (const PowerupSpot& spot : map_.powerups) check("power-up", spot.at);
    if (map_.powerups.size() != 4) fault("no power-ups");
  }

  // From a floor close above it a zone is taken by people whom nobody in it can see.
  void check_storeys() {
    constexpr double STOREY = 2.5;
    for (std::size_t i = 0; i < map_.zones.size(); ++i)
      for (const Floor::Spot& spot : floor_.spots())
        if (spot.feet.y > map_.zones[i].at.y + STOREY && map_.zone_contains(spot.feet, static_cast<int>(i))) {
          fault("zone taken from the floor above" + place(spot.feet));
          break;
        }
  }

  // A box along the drive-by street, `low` and `high` metres across it.
  bool street_free(double low, double high, double along, double top) const {
    return map_.driveby_along_x ? is_free({-along, 0.05, low}, {along, top, high})
                                : is_free({low, 0.05, -along}, {high, top, along});
  }

  void check_street() {
    const double end = std::min(36.0, (map_.driveby_along_x ? map_.half.x : map_.half.y) - 1.0);
    for (const double lane : map_.driveby_lanes) {
      if (!street_free(lane - LANE_HALF, lane + LANE_HALF, end, 1.6))
        fault("something stands on a drive-by lane");
      const double kerb = std::min(map_.driveby_clamp + KERB_BEYOND, end);
      for (const double side : {-KERB, KERB})
        if (!street_free(lane + side - 0.4, lane + side + 0.4, kerb, 1.8))
          fault("something stands where homies get out");
    }
  }

  void check_routes() {
    const RouteGraph& routes = map_.routes;
    if (routes.empty()) return fault("no routes");
    for (const int node : routes.ids()) {
      const Vec3& at = routes.position(node);
      if (!floor_.at(at) || glm::length(floor_.at(at)->feet - at) > 0.5)
        fault("route node in the air" + place(at));
      if (arena_.world().box_overlaps({0.9, 1.2, 0.9}, 0.0, at + UP * 1.1, WORLD_LAYER))
        fault("route node too close to a wall" + place(at));
      for (const int next : routes.neighbours(node))
        if (node < next && !is_way(arena_, at, routes.position(next))) fault("blocked route" + place(at));
    }
    for (const Floor::Spot& spot : floor_.spots())
      if (spot.access != Floor::Access::leap && !joins_routes(spot))
        fault("no way on to the routes" + place(spot.feet));
  }

  bool joins_routes(const Floor::Spot& spot) const {
    return std::ranges::any_of(
        map_.routes.nearest_nodes(spot.feet, -1, RouteGraph::TRIED),
        [&](const auto& near) { return joins(arena_, spot, map_.routes.position(near.node)); });
  }

  void check_cover() {
    if (!map_.cover) return fault("no cover");
    for (int i = 0; i < map_.cover->size(); ++i) {
      const ZrvCoverMap::Point& point = map_.cover->point(i);
      const auto sees = [&](double height) {
        const Vec3 eye = point.position + UP * height;
        return arena_.visible_between(eye, eye + point.facing * 1.2);
      };
      const Floor::Spot* spot = floor_.at(point.position);
      if (!spot || spot->access != Floor::Access::walk)
        fault("nobody can stand at cover" + place(point.position));
      if (sees(point.low ? ZrvHeavy::CROUCH.hit_top : ZrvHeavy::STAND.hit_top))
        fault("cover that hides nobody" + place(point.position));
      if (point.low && !sees(ZrvHeavy::STAND.shot_height))
        fault("low cover too high" + place(point.position));
      if (point.entry >= 0 && !map_.routes.has(point.entry))
        fault("cover without its node" + place(point.position));
      else if (point.entry >= 0 && !walks(arena_, map_.routes.position(point.entry), point.position))
        fault("no way to cover from its node" + place(point.position));
      if (!joins_routes({point.position, Floor::Access::walk}))
        fault("no way on from cover" + place(point.position));
    }
  }

  void check_heavy() {
    for (const auto& gun : map_.heavy.mounted_mg) {
      if (!is_reached(ZrvHeavy::seat(gun.at, gun.yaw), 0.6))
        fault("nobody gets to the turret" + place(gun.at));
      for (int degrees = -90; degrees <= 90; degrees += 10) {
        const double yaw = gun.yaw + degrees * PI / 180.0;
        const Vec3 pivot = ZrvHeavy::pivot(gun.at);
        const bool room =
            arena_.visible_between(pivot, pivot + forward(yaw) * 1.5) &&
            !arena_.world().capsule_overlaps(0.35, 1.8, ZrvHeavy::seat(gun.at, yaw) + UP * 0.95, WORLD_LAYER);
        if (!room) fault("turret without room to turn" + place(gun.at));
      }
      for (const Team gunner : {Team::red, Team::blue})
        if (!map_.routes.empty() && gun_power(arena_, gun, gunner) > TOO_STRONG)
          fault("turret too strong for " + std::string(text(gunner)) + place(gun.at));
    }
  }

  void check_environment() {
    const MapEnvironment& environment = map_.environment;
    if (!map_.playable_online()) fault("not exactly 4 barrels");
    for (const Vec3& at : environment.barrels)
      if (arena_.world().capsule_overlaps(0.38, 1.0, at + UP * 0.55, WORLD_LAYER) || !is_reached(at, 1.0))
        fault("misplaced barrel" + place(at));
    for (const auto& route : environment.routes) check_truck_route(route);
  }

  void check_truck_route(const MapEnvironment::Route& route) {
    const Vec3 way = route.b - route.a;
    if (route.a.y != 0.0 || way.y != 0.0 || (way.x != 0.0) == (way.z != 0.0))
      return fault("fire engine's route neither level nor straight" + place(route.a));
    const Vec3 along = glm::normalize(way), across = Vec3{along.z, 0.0, along.x} * 1.05;
    const Vec3 from = route.a - along * TRUCK_BEYOND, to = route.b + along * TRUCK_BEYOND;
    const Vec3 low = glm::min(glm::min(from - across, from + across), glm::min(to - across, to + across));
    const Vec3 high = glm::max(glm::max(from - across, from + across), glm::max(to - across, to + across));
    if (!is_free(low + UP * 0.05, high + UP * 2.5)) fault("fire engine's route blocked" + place(route.a));
    const auto check = [&](const char* what, const Vec3& at) {
      if (at.x > low.x - 0.4 && at.x < high.x + 0.4 && at.z > low.z - 0.4 && at.z < high.z + 0.4)
        fault(what + std::string(" in the fire engine's way") + place(at));
    };
    for (const Vec3& at : map_.environment.barrels) check("barrel", at);
    for (const auto& [mode, groups] : map_.spawns)
      for (const auto& [group, points] : groups)
        for (const Vec3& at : points) check("spawn point", at);
  }

  const ZrvArena& arena_;
  const ZrvMapData& map_;
  const Floor& floor_;
  std::vector<std::string> faults_;
};

}  // namespace

std::vector<std::string> check_map(const ZrvArena& arena, const Floor& floor) {
  return Checker(arena, floor).run();
}

}  // namespace zrv::map_tool
