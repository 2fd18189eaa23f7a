// Where a bot goes that nobody threatens: zones to take and to hold, enemies to hunt.
#include <algorithm>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double GUARD_RANGE = 9.0;
constexpr double EDGE = 8.0;  // cover so near to a zone's middle guards it, too
constexpr double WANDER = 2.4;
constexpr int WANDER_TICKS = 120;
constexpr int STICK_TICKS = 120;
constexpr int UNSEEN_TICKS = 90;
constexpr double ZONE_HEIGHT = 2.0;
constexpr int MOOD_TICKS = 300;
constexpr int HUNT_TICKS = 300;
constexpr int ROAM_TICKS = 450;

}  // namespace

// Bots leave far threats alone where zones count.
bool ZrvBots::minds_zones(const Turn& turn) const {
  return ZrvModes::has_zones(match_.mode) && !turn.revealed;
}

void ZrvBots::pursue_objective(const Turn& turn) {
  BotMemory& memory = turn.memory;
  memory.state = BotState::objective;
  memory.flanking = false;
  const Vec3 goal = objective_goal(turn);
  // The way to his cover may lead around a corner.
  const double guarded = memory.cover_target >= 0 ? 2.0 * GUARD_RANGE : GUARD_RANGE;
  if (const auto stash = takes_zone(turn) ? std::nullopt : heavy_weapon_goal(turn)) {
    take_cover(memory, -1);
    memory.move_goal = stash;
  } else if (ZrvModes::has_zones(match_.mode) && memory.zone >= 0 &&
             glm::distance(turn.actor.position(), zone_at(memory.zone)) < guarded) {
    guard_zone(turn, goal);
  } else {
    take_cover(memory, -1);
    memory.move_goal = goal;
  }
}

void ZrvBots::guard_zone(const Turn& turn, const Vec3& goal) {
  const ZrvActor& actor = turn.actor;
  BotMemory& memory = turn.memory;
  const ZoneState& zone = match_.zones[static_cast<std::size_t>(memory.zone)];
  const bool owned = zone.owner == actor.team;
  const bool inside = map_->zone_contains(actor.position(), memory.zone);
  // From behind low cover nobody sees who crouches behind the next: whoever shares the zone with an enemy
  // gets up and looks for him.
  const bool searches = inside && zone.contested && turn.tick - memory.last_seen > UNSEEN_TICKS;
  const auto guards = [&](int spot) {
    const Vec3& at = map_->cover->point(spot).position;
    return map_->zone_contains(at, memory.zone) || (owned && glm::distance(at, zone_at(memory.zone)) < EDGE);
  };
  if (memory.cover_target >= 0 && (searches || !guards(memory.cover_target))) take_cover(memory, -1);
  if (memory.cover_target < 0 && (inside || owned) && !searches)
    take_cover(memory, pick_zone_cover(actor, memory.zone, owned));
  if (memory.cover_target >= 0) {
    memory.move_goal = map_->cover->point(memory.cover_target).position;
  } else if (!inside) {
    memory.move_goal = goal;
  } else {
    memory.move_goal = wander_spot(turn);
  }
}

// Guards walk from one side of the zone's middle to the other and back: who stands is an easy mark.
Vec3 ZrvBots::wander_spot(const Turn& turn) const {
  const int bucket = turn.tick / WANDER_TICKS;
  const Vec3& centre = zone_at(turn.memory.zone);
  const Vec3 spot = centre + turned({WANDER, 0.0, 0.0}, PI * (bucket + 0.5 * turn.noise(53, bucket)));
  return straight_way(centre, spot) ? spot : centre;
}

Vec3 ZrvBots::objective_goal(const Turn& turn) {
  if (turn.revealed)
    if (const ZrvActor* enemy = match_.nearest_enemy(turn.actor, turn.actor.position()))
      return enemy->position();
  if (!ZrvModes::has_zones(match_.mode)) {
    turn.memory.zone = -1;
    return roam_goal(turn);
  }
  turn.memory.zone = assign_zone(turn);
  return zone_at(turn.memory.zone);
}

// Whether the bot stands in a zone that will soon be his side's: he doesn't walk off then.
bool ZrvBots::takes_zone(const Turn& turn) const {
  const int zone = turn.memory.zone;
  return zone >= 0 && match_.zones[static_cast<std::size_t>(zone)].owner != turn.actor.team &&
         map_->zone_contains(turn.actor.position(), zone);
}

int ZrvBots::assign_zone(const Turn& turn) {
  const int id = turn.actor.actor_id, current = turn.memory.zone;
  ZoneAssignment& assignment = assignments_[id];
  if (takes_zone(turn)) return current;
  if (current >= 0 && assignment.until > turn.tick && !defense_interrupt(turn.actor, current)) return current;
  int best = 0;
  double best_score = zone_score(turn, 0);
  for (int zone = 1; zone < static_cast<int>(map_->zones.size()); ++zone) {
    const double score = zone_score(turn, zone);
    if (score <= best_score) continue;
    best = zone;
    best_score = score;
  }
  assignment = {best, turn.tick + STICK_TICKS + 7 * id % 60};
  return best;
}

double ZrvBots::zone_score(const Turn& turn, int zone) const {
  const ZrvActor& actor = turn.actor;
  const ZoneState& state = match_.zones[static_cast<std::size_t>(zone)];
  const Team enemy = other_team(actor.team);
  const bool own = state.owner == actor.team, attacked = state.capturing_team == enemy;
  double score = state.owner == enemy ? 2.0 : own ? 0.4 : 1.6;
  if (attacked || (own && state.contested)) score = own && attacked ? 4.5 : 3.0;

  const auto mates = std::ranges::count_if(match_.actors, [&](const auto& other) {
    if (other.get() == &actor || !other->alive() || other->team != actor.team) return false;
    const auto at = assignments_.find(other->actor_id);
    return at != assignments_.end() && at->second.zone == zone;
  });
  score -= glm::distance(actor.position(), zone_at(zone)) / 40.0;
  if (mates == 1) score += 0.6;
  if (mates > 1) score -= 0.9 * static_cast<double>(mates - 1);
  if (turn.memory.zone == zone) score += 0.5;
  return score + 0.3 * turn.noise(13, turn.tick / MOOD_TICKS + zone);
}

bool ZrvBots::defense_interrupt(const ZrvActor& actor, int assigned) const {
  for (int zone = 0; zone < static_cast<int>(match_.zones.size()); ++zone) {
    const ZoneState& state = match_.zones[static_cast<std::size_t>(zone)];
    if (zone != assigned && state.owner == actor.team &&
        (state.capturing_team == other_team(actor.team) || state.contested))
      return true;
  }
  return false;
}

// The point that looks best towards where enemies come from, which is the middle of the map.
int ZrvBots::pick_zone_cover(const ZrvActor& actor, int zone, bool edge) const {
  if (!map_->cover) return -1;
  const Vec3& centre = zone_at(zone);
  const double off = std::hypot(centre.x, centre.z);
  const Vec3 arrival = off < 1.0 ? Vec3{0.0, 0.0, -1.0} : Vec3{-centre.x / off, 0.0, -centre.z / off};
  int best = -1;
  double best_score = 0.0;
  for (const int spot : map_->cover->near(centre, GUARD_RANGE)) {
    const ZrvCoverMap::Point& point = map_->cover->point(spot);
    const bool inside = map_->zone_contains(point.position, zone);
    if (std::abs(point.position.y - centre.y) > ZONE_HEIGHT ||
        (!inside && !(edge && glm::distance(point.position, centre) < EDGE)) ||
        claimed_by_other(actor, spot) || occupied(actor, point.position))
      continue;
    const double score = glm::dot(point.facing, arrival) -
                         0.05 * glm::distance(actor.position(), point.position) + (inside ? 0.6 : 0.0);
    if (best >= 0 && score <= best_score) continue;
    best = spot;
    best_score = score;
  }
  return best;
}

// Hunts for a while, then visits some corner of the map, and hunts again once he was there.
Vec3 ZrvBots::roam_goal(const Turn& turn) const {
  constexpr double VISITED = 5.0;
  const int id = turn.actor.actor_id;
  const std::vector<int>& nodes = map_->routes.ids();
  const int node = nodes[static_cast<std::size_t>(turn.tick / ROAM_TICKS + 7 * id) % nodes.size()];
  const Vec3& place = map_->routes.position(node);
  if (glm::distance(turn.actor.position(), place) < VISITED) turn.memory.visited = node;
  if ((turn.tick / HUNT_TICKS + id) % 2 == 0 || turn.memory.visited == node)
    if (const ZrvActor* enemy = match_.nearest_enemy(turn.actor, turn.actor.position()))
      return enemy->position();
  return place;
}

}  // namespace zrv
