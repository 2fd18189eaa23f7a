#include "client/hud/objective.h"

#include <algorithm>
#include <cmath>

#include "base/table.h"
#include "engine/text/text_catalog.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr Table<Team, std::string_view> OWNERS{{"Neutral", "RED", "BLUE"}};
constexpr std::string_view SECTORS[] = {"Ahead",  "Ahead right", "Right", "Behind right",
                                        "Behind", "Behind left", "Left",  "Ahead left"};

int nearest_zone(const ZrvMapData& map, const Vec3& from) {
  const auto* nearest = std::ranges::min_element(
      map.zones, {}, [&](const MapZone& zone) { return flat_distance(from, zone.at); });
  return static_cast<int>(nearest - map.zones.begin());
}

std::string_view bearing(const Vec3& to, double yaw) {
  if (std::hypot(to.x, to.z) < 1.0) return "Here";
  const Vec3 seen = turned(to, -yaw);  // ahead is -z
  const long sector = std::lround(std::atan2(seen.x, -seen.z) / (PI / 4));
  return SECTORS[static_cast<std::size_t>(sector + 8) % 8];
}

}  // namespace

std::optional<Objective> nearest_objective(const ZrvMatch& match, const ZrvActor& fighter, double yaw,
                                           const ZrvTextCatalog& texts) {
  if (!fighter.alive() || !ZrvModes::has_zones(match.mode)) return std::nullopt;
  const ZrvMapData& map = match.arena.map();
  const int index = nearest_zone(map, fighter.position());
  const Vec3 zone = map.zones[static_cast<std::size_t>(index)].at;
  const long distance = std::lround(flat_distance(fighter.position(), zone));
  Objective objective{.index = index, .owner = match.zones[static_cast<std::size_t>(index)].owner};
  objective.owner_text = texts.message(OWNERS[objective.owner]);
  objective.bearing = texts.message(
      "{bearing} · {distance} m",
      {{"bearing", texts.message(bearing(zone - fighter.position(), yaw))}, {"distance", distance}});
  objective.summary = texts.message("Nearest objective") + " · " + std::string(map.zone_title(index)) +
                      " · " + objective.owner_text + " · " + objective.bearing;
  return objective;
}

int nearby_zone(const ZrvMatch& match, const ZrvActor& fighter) {
  for (int i = 0; fighter.alive() && i < 3; ++i)
    if (match.arena.map().zone_contains(fighter.position(), i)) return i;
  return -1;
}

std::string zone_advice(const ZrvMatch& match, int zone) {
  return std::string(match.arena.map().zone_title(zone)) + " · Stay inside for 5 seconds. " +
         (match.zones[static_cast<std::size_t>(zone)].contested ? "Contested: progress holds."
                                                                : "Automatic capture.");
}

}  // namespace zrv
