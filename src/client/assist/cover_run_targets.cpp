#include "client/assist/cover_run_targets.h"

#include <algorithm>

#include "sim/match/match.h"

namespace zrv {
namespace {

using Kind = RunTarget::Kind;

constexpr double RANGE = 26.0;
constexpr double ZONE_RANGE = 1.6 * RANGE;
constexpr int HEAVY_IDS = 100;  // after those of the rocket launchers

class Search {
 public:
  Search(const ZrvActor& fighter, const std::function<bool(const Vec3&)>& sees)
      : fighter_(fighter), sees_(sees) {}

  // `weight`: how far it seems, as a part of how far it is.
  void offer(const RunTarget& target, double nearest, double farthest, double weight) {
    constexpr double KNEE = 0.3;
    const double distance = glm::distance(fighter_.position(), target.position);
    if (distance <= nearest || distance >= farthest || !sees_(target.position + UP * KNEE)) return;
    found_.push_back({target, weight * distance});
  }

  std::vector<RunTarget> best(std::span<const RunTarget> chosen) {
    std::erase_if(found_, [&](const Scored& one) {
      return std::ranges::any_of(chosen, [&](const RunTarget& other) { return one.target.same(other); });
    });
    std::ranges::stable_sort(found_, {}, &Scored::score);
    found_.resize(std::min(found_.size(), MAX_RUN_TARGETS - chosen.size()));
    std::vector<RunTarget> targets;
    for (const Scored& one : found_) targets.push_back(one.target);
    targets.insert(targets.end(), chosen.begin(), chosen.end());
    return targets;
  }

 private:
  struct Scored {
    RunTarget target;
    double score;
  };

  const ZrvActor& fighter_;
  const std::function<bool(const Vec3&)>& sees_;
  std::vector<Scored> found_;
};

void offer_cover(Search& search, const ZrvCoverMap& cover, const ZrvActor& fighter) {
  constexpr double STOREY = 3.5, BESIDE = 1.2;
  for (const int id : cover.near(fighter.position(), RANGE)) {
    const ZrvCoverMap::Point& point = cover.point(id);
    if (id == fighter.cover_id || std::abs(point.position.y - fighter.position().y) > STOREY) continue;
    search.offer({point.low ? Kind::low : Kind::high, id, point.position, point.facing}, BESIDE, RANGE, 1.0);
  }
}

void offer_weapons(Search& search, const ZrvMatch& match) {
  constexpr double BESIDE = 1.5, WEIGHT = 0.8;
  const auto& launchers = match.arena.map().rpg_spots;
  for (std::size_t i = 0; i < launchers.size(); ++i)
    if (match.rpg_available_at[i] <= match.tick)
      search.offer({Kind::weapon, static_cast<int>(i), launchers[i]}, BESIDE, RANGE, WEIGHT);
  int id = HEAVY_IDS;
  for (const ZrvHeavy::HeavySpot& spot : match.bots.heavy_weapon_spots()) {
    const bool seat = spot.kind == ZrvHeavy::HeavySpot::Kind::mounted_mg;
    search.offer({Kind::weapon, id++, seat ? spot.seat : spot.position}, BESIDE, RANGE, WEIGHT);
  }
}

}  // namespace

std::vector<RunTarget> find_run_targets(const ZrvMatch& match, const ZrvActor& fighter,
                                        const std::function<bool(const Vec3&)>& sees,
                                        std::span<const RunTarget> chosen) {
  Search search(fighter, sees);
  const ZrvMapData& map = match.arena.map();
  if (map.cover) offer_cover(search, *map.cover, fighter);
  if (ZrvModes::has_zones(match.mode))
    for (std::size_t i = 0; i < map.zones.size(); ++i)
      search.offer({Kind::zone, static_cast<int>(i), map.zones[i].at}, 2.0, ZONE_RANGE, 0.6);
  offer_weapons(search, match);
  return search.best(chosen);
}

}  // namespace zrv
