#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double NO_ENEMY = 1000.0;
constexpr double UNSEEN_BONUS = 10000.0;  // any unseen place beats every seen one
constexpr std::size_t LEAST_FFA_PADS = 8;
constexpr double CLEAR_SIGHT = 6.0;
constexpr int SIGHT_TURNS = 12;  // to each side, up to half a circle

// How far somebody sees who appears there, up to CLEAR_SIGHT: ahead and a little to both sides.
double sight(const ZrvArena& arena, const Vec3& at, double yaw) {
  const Vec3 eye = at + UP * ZrvHeavy::STAND.eye;
  double least = CLEAR_SIGHT;
  for (const double aside : {-0.2, 0.0, 0.2}) {
    const Vec3 end = eye + forward(yaw + aside) * CLEAR_SIGHT;
    if (const auto wall = arena.world().ray(eye, end, WORLD_LAYER)) least = std::min(least, wall->distance);
  }
  return least;
}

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

double ZrvMatch::clear_spawn_yaw(Team team, const Vec3& at) const {
  const double usual = spawn_yaw(team, at, mode);
  double best = usual, farthest = 0.0;
  for (int turn = 0; turn <= SIGHT_TURNS && farthest < CLEAR_SIGHT; ++turn)
    for (const int side : {1, -1}) {
      const double yaw = wrap_angle(usual + side * turn * PI / SIGHT_TURNS);
      const double far = sight(arena, at, yaw);
      if (far <= farthest) continue;
      best = yaw;
      farthest = far;
    }
  return best;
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
  actor.yaw = clear_spawn_yaw(actor.team, *best);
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
