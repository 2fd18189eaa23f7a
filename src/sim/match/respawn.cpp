#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double NO_ENEMY = 1000.0;
constexpr double UNSEEN_BONUS = 10000.0;  // any unseen place beats every seen one
constexpr std::size_t LEAST_FFA_PADS = 8;

}  // namespace

std::vector<Vec3> ZrvMatch::spawn_points(Team team) const {
  if (mode != Mode::ffa) return arena.map().spawn_points(text(mode), text(team));
  std::vector<Vec3> points = arena.map().spawn_points("ffa", "all");
  if (points.size() < LEAST_FFA_PADS)
    points.assign(ZrvModes::BLOCK_FFA_SPAWNS.begin(), ZrvModes::BLOCK_FFA_SPAWNS.end());
  return points;
}

double ZrvMatch::spawn_yaw(Team team, const Vec3& at, Mode mode) {
  if (ZrvModes::has_teams(mode)) return team == Team::red ? -PI / 2 : PI / 2;
  return std::hypot(at.x, at.z) <= 0.5 ? 0.0 : std::atan2(at.x, at.z);
}

// How good a place is: far from enemies and out of their sight. Nothing while somebody stands there.
std::optional<double> ZrvMatch::pad_score(const ZrvActor& actor, const Vec3& pad) const {
  double nearest = NO_ENEMY;
  bool seen = false;
  for (const auto& other : actors) {
    if (other.get() == &actor || !other->alive()) continue;
    const double distance = glm::distance(other->position(), pad);
    if (distance < PAD_RADIUS) return std::nullopt;
    if (!hostile(actor, *other)) continue;
    nearest = std::min(nearest, distance);
    seen = seen || arena.visible_between(other->position() + UP, pad + UP);
  }
  return nearest + (seen ? 0.0 : UNSEEN_BONUS);
}

void ZrvMatch::respawn(ZrvActor& actor) {
  std::optional<Vec3> best;
  double best_score = -1.0;
  for (const Vec3& pad : spawn_points(actor.team)) {
    const auto score = pad_score(actor, pad);
    if (!score || *score <= best_score) continue;
    best = pad;
    best_score = *score;
  }
  if (!best) return;
  actor.held_command.reset();
  ++actor.life_id;
  actor.spawn_tick = actor.state_tick = tick;
  actor.yaw = spawn_yaw(actor.team, *best, mode);
  erase_commands(actor.actor_id);
  combat.on_respawn(actor);
  actor.place(*best);
  actor.health = ZrvHeavy::MAX_HEALTH;
  actor.streak = 0;
  actor.streak_used = 0;
  actor.reset_inventory();
  actor.refill_life();
  actor.protection_until = tick + ZrvRules::PROTECTION_TICKS;
}

}  // namespace zrv
