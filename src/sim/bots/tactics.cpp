// What a bot is about: its goal, a fight, a retreat or its leader.
#include <algorithm>
#include <limits>

#include "sim/bots/aim.h"
#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int STALE_FLANK_TICKS = 150;
constexpr int MEDKIT_HEALTH = 60;
constexpr double CLOSE_RANGE = 7.0;
constexpr int RETREAT_TICKS = 75;
constexpr int RETREAT_SPREAD = 60;
constexpr int RETREAT_MARGIN = 30;  // health above the limit at which a bot dares to come back
constexpr int RETREAT_PAUSE = 150;
constexpr double UNSEEN_RANGE = 0.6 * BotTuning::fire_metres;
constexpr int COVER_TRAVEL_TICKS = 120;
constexpr double TOO_CLOSE = 4.0;
constexpr int ROUND_TICKS = 100;
constexpr int LOST_TICKS = 20;  // a threat out of sight for so long is gone after

}  // namespace

void ZrvBots::think(const Turn& turn) {
  const ZrvActor& actor = turn.actor;
  BotMemory& memory = turn.memory;
  const int interval = tuning_->tactic_interval_ticks;
  memory.next_tactic_tick = turn.tick + interval;
  // Bots that appeared together don't think together.
  if (!memory.ran_think) memory.next_tactic_tick += actor.actor_id % interval;
  memory.ran_think = true;

  choose_items(turn);
  if (leave_fire(turn)) return;
  if (actor.health <= turn.skill.retreat_health && turn.known() && memory.state != BotState::retreat &&
      turn.tick >= memory.retreat_until) {
    begin_retreat(turn);
    return;
  }
  if (memory.state == BotState::retreat && keep_retreating(turn)) return;
  const bool fighting = memory.visible && turn.threat_distance() < BotTuning::fire_metres;
  if (turn.leader && !fighting)
    follow(turn);
  else if (!turn.known() || !engage(turn))
    pursue_objective(turn);
}

void ZrvBots::choose_items(const Turn& turn) const {
  const ZrvActor& actor = turn.actor;
  const double distance = turn.threat_distance();
  turn.memory.want_medkit = actor.medkits > 0 && actor.health <= MEDKIT_HEALTH && !turn.memory.visible;
  turn.memory.want_slot = distance < CLOSE_RANGE ? Slot::close : Slot::rifle;
  if (actor.carries_special() && turn.known())
    turn.memory.want_slot = distance > CLOSE_RANGE ? Slot::special : Slot::close;
}

// Leads the bot out of flames, whatever else he wants.
bool ZrvBots::leave_fire(const Turn& turn) const {
  constexpr double AWAY = ZrvFireSim::RADIUS + 1.5;
  const Vec3& at = turn.actor.position();
  const ZrvFireSim::Area* fire = fire_at(turn.actor, at);
  if (!fire) return false;
  const Vec3 way{at.x - fire->position.x, 0.0, at.z - fire->position.z};
  const double length = glm::length(way);
  take_cover(turn.memory, -1);
  turn.memory.move_goal = fire->position + (length > 0.1 ? way / length : forward(turn.actor.yaw)) * AWAY;
  return true;
}

void ZrvBots::begin_retreat(const Turn& turn) {
  BotMemory& memory = turn.memory;
  memory.state = BotState::retreat;
  memory.retreat_until =
      turn.tick + RETREAT_TICKS +
      static_cast<int>(RETREAT_SPREAD * turn.noise(7, turn.tick / tuning_->tactic_interval_ticks));
  take_cover(memory, pick_cover(turn, CoverPurpose::retreat));
  if (!memory.move_goal) memory.move_goal = retreat_point(turn.actor, *memory.position);
}

bool ZrvBots::keep_retreating(const Turn& turn) {
  const ZrvActor& actor = turn.actor;
  BotMemory& memory = turn.memory;
  if (turn.known() && memory.cover_target >= 0 && !cover_shields(memory.cover_target, *memory.position)) {
    const int better = pick_cover(turn, CoverPurpose::retreat);
    if (cover_shields(better, *memory.position)) take_cover(memory, better);
  }
  // Waiting for health is of use only to those who can and will heal.
  const bool heals = actor.medkits > 0 &&
                     actor.health <= std::min(MEDKIT_HEALTH, turn.skill.retreat_health + RETREAT_MARGIN);
  if ((turn.known() && turn.tick < memory.retreat_until) || heals) return true;
  memory.state = BotState::objective;
  memory.retreat_until = turn.tick + RETREAT_PAUSE;
  return false;
}

// Beside the leader, even ids behind him and odd ones ahead; in cover when he stays.
void ZrvBots::follow(const Turn& turn) {
  BotMemory& memory = turn.memory;
  memory.state = BotState::follow;
  memory.claim = -1;
  const int spot = turn.leader->cover_id >= 0 || turn.leader->mounted >= 0
                       ? cover_beside(turn.actor, turn.leader->position())
                       : -1;
  if (spot >= 0) {
    take_cover(memory, spot);
    return;
  }
  // He leaves the cover that he took beside his leader, but not one in which he expects an enemy.
  if (!turn.known()) memory.cover_target = -1;
  // The companion of a gunner walks around him.
  const int quarter = turn.actor.actor_id % 2 + (turn.leader->mounted >= 0 ? turn.tick / ROUND_TICKS : 0);
  const double yaw = turn.leader->yaw + PI / 2 * quarter;
  memory.move_goal = turn.leader->position() + turned({1.5, 0.0, 1.5}, yaw);
}

// False when the threat isn't worth leaving the objective for; it is dropped then.
bool ZrvBots::engage(const Turn& turn) {
  BotMemory& memory = turn.memory;
  const double distance = turn.threat_distance();
  if (memory.state != BotState::engage) {
    memory.engaged_since = turn.tick;
    memory.flanking = false;
    if (memory.state == BotState::follow) take_cover(memory, -1);
    memory.state = BotState::engage;
  }
  consider_grenade(turn);
  const bool holding = cover_shields(memory.cover_target, *memory.position);
  if (distance >= BotTuning::fire_metres || (!memory.visible && distance > UNSEEN_RANGE && !holding)) {
    if (minds_zones(turn)) {
      memory.position.reset();
      memory.visible = false;
      choose_items(turn);
      return false;
    }
    memory.cover_target = memory.claim = -1;
    memory.move_goal = memory.position;
    return true;
  }
  if (turn.startled())
    memory.move_goal.reset();
  else
    choose_cover(turn);
  return true;
}

void ZrvBots::choose_cover(const Turn& turn) {
  BotMemory& memory = turn.memory;
  const int bucket = turn.tick / tuning_->tactic_interval_ticks;
  const bool shields = cover_shields(memory.cover_target, *memory.position);
  const bool travelling = memory.cover_target >= 0 && turn.actor.cover_id != memory.cover_target &&
                          turn.tick - memory.cover_since < COVER_TRAVEL_TICKS;
  const bool compromised =
      memory.cover_target < 0 || turn.threat_distance() < TOO_CLOSE || (!travelling && !shields);
  const bool stalemate =
      memory.target_hidden && turn.tick - memory.engaged_since > STALE_FLANK_TICKS && shields;
  const bool flank = !memory.flanking && stalemate && teammate_engaged(turn.actor, *memory.position) &&
                     turn.noise(11, bucket) < turn.skill.flank_chance;
  if (!compromised && !flank) {
    take_cover(memory, memory.cover_target);
    return;
  }
  memory.flanking |= flank;
  int spot = -1;
  if (flank || turn.noise(3, bucket) < turn.skill.cover_use)
    spot = pick_cover(turn, flank ? CoverPurpose::flank : CoverPurpose::engage);
  take_cover(memory, spot);
  memory.cover_since = turn.tick;
  // Without cover he fights where he stands, and goes after whom he lost.
  if (spot < 0 && turn.tick - memory.last_seen > LOST_TICKS) memory.move_goal = memory.position;
}

// Whether a grenade would end where it hurts the threat and not him: walls throw them back.
bool ZrvBots::lob_lands(const Turn& turn) const {
  constexpr double CLOSE_ENOUGH = 0.75 * ZrvRules::GRENADE_RADIUS;
  const ZrvActor& actor = turn.actor;
  const Vec3 way = *turn.memory.position - actor.position();
  const double yaw = BotAim::yaw_along(way), pitch = BotAim::lob_pitch(std::hypot(way.x, way.z), way.y);
  ZrvGrenadeArc::Flight flight{ZrvGrenadeArc::hand(actor.position(), yaw, actor.crouched),
                               ZrvGrenadeArc::launch(yaw, pitch, Vec3{0.0})};
  for (int left = ZrvRules::GRENADE_FUSE_TICKS - turn.skill.cook_ticks; left > 0; --left) {
    ZrvGrenadeArc::step(flight, match_.arena.world());
    if (flight.rolling && flight.velocity == Vec3{0.0}) break;
  }
  return glm::distance(flight.position, *turn.memory.position) < CLOSE_ENOUGH &&
         glm::distance(flight.position, actor.position()) > ZrvRules::GRENADE_RADIUS;
}

void ZrvBots::consider_grenade(const Turn& turn) const {
  constexpr double NEAREST = 5.0, FARTHEST = 16.0, HEIGHT = 2.5;
  constexpr int AIM_TICKS = 20;
  const ZrvActor& actor = turn.actor;
  BotMemory& memory = turn.memory;
  if (actor.grenades <= 0 || turn.tick < actor.next_grenade_tick || memory.grenade_until > turn.tick) return;
  const double distance = turn.threat_distance();
  if (distance < NEAREST || distance > FARTHEST || std::abs(memory.position->y - actor.position().y) > HEIGHT)
    return;
  const bool hides =
      memory.target_hidden || (!memory.visible && turn.tick - memory.last_seen <= BotTuning::memory_ticks);
  if (!hides || turn.noise(5, turn.tick / tuning_->tactic_interval_ticks) >= turn.skill.grenade_chance ||
      !lob_lands(turn))
    return;
  memory.grenade_at = memory.position;
  memory.grenade_until = turn.tick + AIM_TICKS;
  memory.cook_until = -1;
}

}  // namespace zrv
