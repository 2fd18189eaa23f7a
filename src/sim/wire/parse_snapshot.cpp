/*
 * Reads a whole snapshot and refuses it if one part is out of bounds. The reader first checks
 * types and simple ranges through fields(); the functions here then check what needs several
 * members at once, such as ids that must differ or ticks measured against the snapshot's own. Only
 * a snapshot that passes them all gets its snitch entries put in order and is returned.
 */
#include <algorithm>
#include <cmath>

#include "sim/content.h"
#include "sim/hazards/fires.h"
#include "sim/heroes/heroes.h"
#include "sim/wire/actor_check.h"
#include "sim/wire/checks.h"
#include "sim/wire/record_reader.h"
#include "sim/wire/snapshot_fields.h"

namespace zrv {

namespace {

constexpr double MAX_HEAVY_COORDINATE = 1000.0;
constexpr double MAX_LANE = 40.0;
constexpr std::size_t MAX_TEAM_CARS = 2;
constexpr std::size_t MAX_TEAM_SNITCHES = 12;
constexpr int BARREL_FUSE = 60;
constexpr int TRUCK_TICKS = 900;

// Whether no two records that count have the same key.
template <class List, class Key, class Counts>
bool distinct(const List& list, Key key, Counts counts) {
  // Compares each pair once, so the cost grows with the square of the length. A pair clashes only
  // when both of its records count.
  for (auto a = list.begin(); a != list.end(); ++a)
    for (auto b = list.begin(); b != a; ++b)
      if (counts(*a) && counts(*b) && std::invoke(key, *a) == std::invoke(key, *b)) return false;
  return true;
}
template <class List, class Key>
bool distinct(const List& list, Key key) {
  return distinct(list, key, [](const auto&) { return true; });
}

// Actor ids must differ for everybody, player ids only among people, so bots may share one.
bool sound_actors(const Snapshot& s, const Content& content) {
  return distinct(s.actors, &ActorState::actor_id) &&
         distinct(s.actors, &ActorState::player_id, [](const ActorState& a) { return !a.is_bot; }) &&
         std::ranges::all_of(s.actors, [&](const ActorState& a) { return sound_actor(a, s.tick, content); });
}

bool sound_cars(const Snapshot& s) {
  // In Free For All everybody may have a car of his own, and every fighter who ever called it a snitch.
  if (s.mode != Mode::ffa && (s.drivebys.size() > MAX_TEAM_CARS || s.snitch.size() > MAX_TEAM_SNITCHES))
    return false;
  return std::ranges::all_of(s.drivebys, [](const DrivebyState& car) {
    // The lane may lie on either side of the middle, and the direction must be 1 or -1 within
    // 0.001: -0.9995 passes, 0.9 doesn't.
    return std::abs(car.lane) <= MAX_LANE && std::abs(std::abs(car.direction) - 1.0) <= 0.001;
  });
}

// Every position has to stay within the limit on each axis by itself, not by its distance.
bool sound_heavy(const HeavyState& heavy) {
  const auto near = [](const Vec3& at) {
    return std::max({std::abs(at.x), std::abs(at.y), std::abs(at.z)}) <= MAX_HEAVY_COORDINATE;
  };
  return std::ranges::all_of(heavy.d, near) && std::ranges::all_of(heavy.x, near, &HeavyState::Spawned::at) &&
         std::ranges::all_of(heavy.x, [](const auto& turret) { return std::abs(turret.yaw) <= 1000.0; });
}

bool sound_hazards(const Snapshot& s) {
  const auto lit = [&](const FireAreaView& fire) { return fire.t <= s.tick + ZrvFireSim::DURATION; };
  if (!distinct(s.fires, &FireAreaView::id) || !std::ranges::all_of(s.fires, lit)) return false;
  // Only the far end is bounded: at tick 1000 a fuse of 1060 passes and 1061 is refused, while one
  // in the past passes.
  for (const auto& barrel : s.environment.barrels)
    if (barrel.fuse > s.tick + BARREL_FUSE) return false;
  const auto& truck = s.environment.truck;
  // A snapshot without a truck is fine.
  return !truck || (std::abs(truck->yaw) <= PI && truck->until <= s.tick + TRUCK_TICKS &&
                    distinct(truck->people, &EnvironmentState::Person::id));
}

bool sound_heroes(const Snapshot& s, const Content& content) {
  const auto sound = [&](const HeroSummonState& hero) {
    // A summon may start up to PHONE_TICKS ahead, but must last exactly DURATION and end after
    // this tick; one that ends on the tick itself is refused. Its attack can't lie in the future.
    return content.heroes.known(hero.hero) && std::abs(hero.yaw) <= PI &&
           hero.start <= s.tick + ZrvRules::PHONE_TICKS && hero.end > s.tick &&
           hero.end - hero.start == ZrvHeroSim::DURATION && hero.attack <= s.tick;
  };
  // No owner may have two summons at once.
  return distinct(s.heroes, &HeroSummonState::id) && distinct(s.heroes, &HeroSummonState::owner) &&
         std::ranges::all_of(s.heroes, sound);
}

bool sound_fallbacks(const Snapshot& s) {
  // Each entry must belong to an actor of this same snapshot, and may name a hero only once.
  return std::ranges::all_of(s.hero_fallbacks, [&](const auto& entry) {
    const auto& [actor, heroes] = entry;
    return std::ranges::find(s.actors, actor, &ActorState::actor_id) != s.actors.end() &&
           distinct(heroes, std::identity{}) && std::ranges::all_of(heroes, ZrvHeroCatalog::original);
  });
}

// Puts red and blue at the first two places, with 0 for a team that wasn't received, and keeps
// other sides behind them in their order. Blue at 300 alone becomes red 0, blue 300.
SnitchMap teams_first(const SnitchMap& received) {
  SnitchMap result{{Side(Team::red), 0}, {Side(Team::blue), 0}};
  for (const auto& [side, until] : received) {
    if (side == result[0].first || side == result[1].first)
      result[side == result[0].first ? 0 : 1].second = until;
    else
      result.emplace_back(side, until);
  }
  return result;
}

}  // namespace

std::optional<Snapshot> parse_snapshot(const Json& packet, std::string_view match_id,
                                       const Content& content) {
  std::optional<Snapshot> snapshot(std::in_place);
  RecordReader reader(packet);
  fields(reader, *snapshot);
  const Snapshot& s = *snapshot;
  // reader.ok() comes first, since the other checks make sense only for members that were all
  // read. A map name may be empty; otherwise it must already be in its normal form.
  if (!reader.ok() || s.match_id != match_id || !sound_actors(s, content) || !sound_cars(s) ||
      !sound_heavy(s.heavy) || !sound_hazards(s) || !sound_heroes(s, content) || !sound_fallbacks(s) ||
      (!s.map.empty() && content.maps.normalize_map(s.map) != s.map))
    return std::nullopt;
  // This waits until sound_cars has counted the entries, because the zeros added for absent teams
  // would count towards MAX_TEAM_SNITCHES.
  snapshot->snitch = teams_first(s.snitch);
  return snapshot;
}

}  // namespace zrv
