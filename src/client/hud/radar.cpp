#include "client/hud/radar.h"

#include <algorithm>

#include "client/menu/colors.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

constexpr float REACH = 34.0f;  // metres from the middle to the rim
constexpr std::int64_t FIRE_SEEN_MS = 2200;

Color color_of(const ZrvMatch& match, const ZrvActor& fighter, bool enemy) {
  if (fighter.homie_owner > 0) return Color::hex(0x7dff7a);
  const bool own_color = ZrvModes::has_teams(match.mode) || !enemy;
  return own_color ? ZrvHudWidgets::team_color(fighter.team) : Color::hex(0xff6a3a);
}

}  // namespace

Vec2f RadarScope::place(const Vec3& at) const {
  const Vec3 seen = turned(at - eye, -yaw);
  return Vec2f(seen.x, seen.z) * (radius / REACH);
}

Vec2f RadarScope::kept(const Vec2f& point, float margin) const {
  return holds(point, margin) ? point : glm::normalize(point) * (radius - margin);
}

bool RadarScope::reaches(const MapRect& rect) const {
  const Vec3 nearest{std::clamp(eye.x, rect.x, rect.x + rect.width), 0.0,
                     std::clamp(eye.z, rect.z, rect.z + rect.depth)};
  return flat_distance(eye, nearest) < REACH;
}

Radar make_radar(const ZrvMatch& match, const ZrvActor& fighter, const RadarScope& scope,
                 const RecentFire& recent_fire, std::int64_t now_ms) {
  const ZrvMapData& map = match.arena.map();
  Radar radar{.scope = scope, .map = &map, .revealed = match.revealed_for(fighter)};
  for (std::size_t i = 0; i < radar.zones.size(); ++i)
    radar.zones[i] = {scope.kept(scope.place(map.zones[i].at), 8.0f),
                      ZrvHudWidgets::team_color(match.zones[i].owner)};
  for (const DrivebyCar& car : match.drivebys) {
    const Vec2f at = scope.place(ZrvMatch::driveby_position(map, car, match.tick));
    if (match.tick >= car.start_tick && scope.holds(at, 0.0f))
      radar.cars.push_back({at, ZrvHudWidgets::team_color(car.team)});
  }
  for (const auto& other : match.actors) {
    if (other.get() == &fighter || !other->alive()) continue;
    const bool enemy = match.hostile(fighter, *other);
    const auto fired = recent_fire.find(other->actor_id);
    const bool heard = fired != recent_fire.end() && now_ms - fired->second < FIRE_SEEN_MS;
    if (enemy && !radar.revealed && !heard) continue;
    const Vec2f at = scope.place(other->position());
    const bool near = scope.holds(at, 4.0f);
    if (near || (enemy && radar.revealed))
      radar.fighters.push_back({near ? at : scope.kept(at, 5.0f), color_of(match, *other, enemy), enemy});
  }
  return radar;
}

}  // namespace zrv
