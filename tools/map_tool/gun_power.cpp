#include "tools/map_tool/gun_power.h"

#include <string>

#include "sim/heavy/geometry.h"

namespace zrv::map_tool {

namespace {

// Metres in which a piece of the way comes to count a third: enemies start anew after each death, and whoever
// stands near their start meets them all.
constexpr double FRESH = 30.0;

struct Sight {
  double before = 0.0;  // of the gun
  double behind = 0.0;
};

class Watch {
 public:
  Watch(const ZrvArena& arena, const HeavySpots::Mounted& gun) : arena_(arena), gun_(gun) {}

  void walk(const std::vector<Vec3>& way) {
    constexpr double STRIDE = 1.5;
    double walked = 0.0;
    for (std::size_t i = 1; i < way.size(); ++i) {
      const double length = glm::distance(way[i - 1], way[i]);
      const int strides = static_cast<int>(length / STRIDE) + 1;
      for (int k = 0; k < strides; ++k) {
        const double share = (k + 0.5) / strides;
        see(glm::mix(way[i - 1], way[i], share),
            std::exp(-(walked + share * length) / FRESH) * length / strides);
      }
      walked += length;
    }
    // Then he walks about in the zone while he takes it.
    for (int i = 0; i < 6; ++i)
      see(way.back() + turned({2.5, 0.0, 0.0}, i * TAU / 6.0), 2.0 * std::exp(-walked / FRESH));
  }

  const Sight& seen() const { return seen_; }

 private:
  void see(const Vec3& feet, double weight) {
    constexpr double FAR = 60.0, BODY = 1.1;
    const Vec3 pivot = ZrvHeavy::pivot(gun_.at), body = feet + UP * BODY, to = body - pivot;
    if (glm::length(to) > FAR || !arena_.visible_between(pivot, body)) return;
    const double turn = std::abs(wrap_angle(std::atan2(-to.x, -to.z) - gun_.yaw));
    (turn < ZrvHeavy::HALF_ARC ? seen_.before : seen_.behind) += weight;
  }

  const ZrvArena& arena_;
  const HeavySpots::Mounted& gun_;
  Sight seen_;
};

}  // namespace

double gun_power(const ZrvArena& arena, const HeavySpots::Mounted& gun, Team gunner) {
  constexpr double HARDLY = 0.5;  // metres; what is seen of less says nothing
  const ZrvMapData& map = arena.map();
  const std::vector<Vec3> starts = map.spawn_points("turf", text(other_team(gunner)));
  Watch watch(arena, gun);
  for (const Vec3& start : starts)
    for (const MapZone& zone : map.zones) {
      std::vector<Vec3> way = map.routes.path(map.routes.closest(start), map.routes.closest(zone.at));
      way.insert(way.begin(), start);
      way.push_back(zone.at);
      watch.walk(way);
    }
  const double ways = static_cast<double>(starts.size() * map.zones.size());
  return (watch.seen().before / ways + HARDLY) / (watch.seen().behind / ways + HARDLY);
}

}  // namespace zrv::map_tool
