// Which cover point serves a bot, and who has it already.
#include <algorithm>
#include <array>

#include "sim/actor/cover.h"
#include "sim/bots/aim.h"
#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double TRAVEL = 16.0;
constexpr double HEIGHT_BAND = 1.6;
constexpr double NEAREST_THREAT = 5.0;
constexpr double FARTHEST_THREAT = BotTuning::fire_metres - 2.0;
constexpr double LEAST_FACING = 0.35;
constexpr double OCCUPIED = 1.1;
constexpr double BEST_RANGE = 18.0;
constexpr double FRIEND_RANGE = 10.0;
constexpr double SHORT_TRAVEL = 10.0;  // worth it even when the threat isn't in sight from there
constexpr double BESIDE = 5.0;
constexpr std::size_t TESTED = 3;

Vec3 level(const Vec3& from, const Vec3& to) {
  return {to.x - from.x, 0.0, to.z - from.z};
}

Vec3 direction(const Vec3& level) {
  const double length = glm::length(level);
  return length > 1e-6 ? level / length : Vec3{0.0};
}

int bit_count(std::uint8_t mask) {
  return (mask & 1) + (mask >> 1 & 1) + (mask >> 2 & 1);
}

}  // namespace

void ZrvBots::take_cover(BotMemory& memory, int spot) const {
  memory.cover_target = memory.claim = spot;
  memory.move_goal.reset();
  if (spot >= 0) memory.move_goal = map_->cover->point(spot).position;
}

bool ZrvBots::claimed_by_other(const ZrvActor& actor, int spot) const {
  return std::ranges::any_of(memory_, [&](const auto& entry) {
    return entry.first != actor.actor_id && entry.second.claim == spot;
  });
}

bool ZrvBots::cover_shields(int spot, const Vec3& threat) const {
  return map_->cover && spot >= 0 && spot < map_->cover->size() && map_->cover->shields(spot, threat);
}

// Somebody else who lives and stands on the same side.
bool ZrvBots::is_mate(const ZrvActor& actor, const ZrvActor& other) const {
  return &other != &actor && other.alive() && !match_.hostile(actor, other);
}

bool ZrvBots::teammate_engaged(const ZrvActor& actor, const Vec3& threat) const {
  return std::ranges::any_of(match_.actors, [&](const auto& other) {
    return is_mate(actor, *other) && glm::distance(other->position(), threat) < BotTuning::fire_metres;
  });
}

const ZrvFireSim::Area* ZrvBots::fire_at(const ZrvActor& actor, const Vec3& at) const {
  const auto& fires = match_.fire_sim.areas;
  const auto fire = std::ranges::find_if(fires, [&](const ZrvFireSim::Area& area) {
    return (area.side != match_.side(actor) || area.owner == actor.actor_id) &&
           glm::distance(area.position, at) < ZrvFireSim::RADIUS;
  });
  return fire == fires.end() ? nullptr : &*fire;
}

// Whether another fighter or flames are in the way.
bool ZrvBots::occupied(const ZrvActor& actor, const Vec3& at) const {
  return fire_at(actor, at) || std::ranges::any_of(match_.actors, [&](const auto& other) {
           return other.get() != &actor && other->alive() && glm::distance(other->position(), at) < OCCUPIED;
         });
}

// Nothing for a point that won't do.
std::optional<double> ZrvBots::cover_score(const Turn& turn, int spot, CoverPurpose purpose) const {
  const ZrvActor& actor = turn.actor;
  const Vec3& threat = *turn.memory.position;
  const ZrvCoverMap::Point& point = map_->cover->point(spot);
  const double travel = flat_distance(actor.position(), point.position);
  const double reach = flat_distance(point.position, threat);
  const double facing = glm::dot(point.facing, direction(level(point.position, threat)));
  if (std::abs(point.position.y - actor.position().y) > HEIGHT_BAND || travel > TRAVEL ||
      reach < NEAREST_THREAT || reach > FARTHEST_THREAT || facing < LEAST_FACING ||
      claimed_by_other(actor, spot) || occupied(actor, point.position))
    return std::nullopt;

  const bool in_zone = turn.memory.zone >= 0 && map_->zone_contains(point.position, turn.memory.zone);
  if (!in_zone && purpose != CoverPurpose::retreat && takes_zone(turn)) return std::nullopt;
  double score = 2.0 * facing - 0.18 * travel + (point.low ? 0.4 : 0.25 * bit_count(point.peeks));
  if (in_zone) score += 0.8;
  const double range = flat_distance(actor.position(), threat);
  switch (purpose) {
    case CoverPurpose::engage:
      return score + 0.6 * std::clamp(1.0 - std::abs(reach - BEST_RANGE) / BEST_RANGE, 0.0, 1.0);
    case CoverPurpose::flank: {
      const double cosine =
          glm::dot(direction(level(threat, actor.position())), direction(level(threat, point.position)));
      const double angle = std::acos(std::clamp(cosine, -1.0, 1.0));
      if (angle < PI / 6) return std::nullopt;
      return score + 1.8 * std::sin(std::min(angle, PI / 2));
    }
    case CoverPurpose::retreat: {
      if (reach < range) return std::nullopt;
      const auto friends = std::ranges::count_if(match_.actors, [&](const auto& other) {
        return is_mate(actor, *other) && flat_distance(other->position(), point.position) < FRIEND_RANGE;
      });
      return score + 0.1 * (reach - range) - 0.12 * travel + 0.5 * static_cast<double>(friends);
    }
  }
  return score;
}

int ZrvBots::pick_cover(const Turn& turn, CoverPurpose purpose) const {
  if (!map_->cover) return -1;
  struct Choice {
    double score = 0.0;
    int spot = -1;
  };
  std::array<Choice, TESTED> best;
  const auto better = [](const Choice& a, const Choice& b) {
    return a.spot >= 0 && (b.spot < 0 || a.score > b.score || (a.score == b.score && a.spot < b.spot));
  };
  for (const int spot : map_->cover->near(turn.actor.position(), TRAVEL)) {
    const auto score = cover_score(turn, spot, purpose);
    if (!score) continue;
    Choice choice{*score, spot};
    for (Choice& place : best)
      if (better(choice, place)) std::swap(choice, place);
  }
  const Vec3 mark = *turn.memory.position + UP * 1.2;
  for (const Choice& choice : best)
    if (choice.spot >= 0 &&
        match_.arena.visible_between(peek_position(choice.spot, *turn.memory.position) + UP * 1.35, mark))
      return choice.spot;
  for (const Choice& choice : best)
    if (choice.spot >= 0 &&
        (purpose == CoverPurpose::retreat ||
         glm::distance(map_->cover->point(choice.spot).position, turn.actor.position()) < SHORT_TRAVEL))
      return choice.spot;
  return -1;
}

// The free point nearest to a place, -1 when there is none around.
int ZrvBots::cover_beside(const ZrvActor& actor, const Vec3& place) const {
  double nearest = BESIDE;
  int found = -1;
  for (const int spot : map_->cover->near(place, BESIDE)) {
    const Vec3& at = map_->cover->point(spot).position;
    const double distance = glm::distance(at, place);
    if (distance >= nearest || claimed_by_other(actor, spot) || occupied(actor, at)) continue;
    nearest = distance;
    found = spot;
  }
  return found;
}

// Where the magnet leans him when he aims at the threat.
Vec3 ZrvBots::peek_position(int spot, const Vec3& threat) const {
  const ZrvCoverMap& cover = *map_->cover;
  const Vec3& at = cover.point(spot).position;
  if (cover.point(spot).low) return at;
  const int side = ZrvCover::peek_side(cover, spot, BotAim::yaw_along(threat - at));
  return at + cover.left_of(spot) * (side * ZrvCover::LEAN);
}

// To the nearest friend who is further off and not towards the threat, or straight away from it.
Vec3 ZrvBots::retreat_point(const ZrvActor& actor, const Vec3& threat) const {
  constexpr double RUN = 10.0, BESIDE_HIM = 5.0;
  const Vec3& at = actor.position();
  const ZrvActor* nearest = nullptr;
  for (const auto& other : match_.actors) {
    if (!is_mate(actor, *other)) continue;
    const double distance = glm::distance(other->position(), at);
    if (distance < BESIDE_HIM || glm::distance(other->position(), threat) < glm::distance(at, threat))
      continue;
    if (!nearest || distance < glm::distance(nearest->position(), at)) nearest = other.get();
  }
  if (nearest) return nearest->position();
  const Vec3 away = level(threat, at);
  return glm::length(away) < 0.1 ? at : at + direction(away) * RUN;
}

}  // namespace zrv
