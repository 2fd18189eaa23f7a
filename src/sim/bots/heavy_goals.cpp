// Weapons and armour that lie about and guns that stand about: which are worth a detour.
#include <algorithm>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

using Kind = ZrvHeavy::HeavySpot::Kind;

constexpr double LAUNCHER_RANGE = 14.0;
constexpr double HEAVY_RANGE = 12.0;
constexpr double ARMOR_RANGE = 10.0;
constexpr double HEIGHT = 2.5;
constexpr int LITTLE_ARMOR = 25;

// Not every bot wants to sit behind a gun.
bool gunner(const ZrvActor& actor) {
  return actor.actor_id % 3 == 0;
}

}  // namespace

std::optional<Vec3> ZrvBots::heavy_weapon_goal(const Turn& turn) const {
  const ZrvActor& actor = turn.actor;
  if (actor.homie_owner > 0 || actor.mounted >= 0) return std::nullopt;
  std::optional<Vec3> goal;
  double nearest = LAUNCHER_RANGE;
  const auto offer = [&](const Vec3& at, double range) {
    const double distance = glm::distance(actor.position(), at);
    // The way there may begin with steps away from it, so he keeps to what he has chosen.
    const bool chosen = turn.memory.move_goal == at;
    if (!chosen && (distance > range || std::abs(at.y - actor.position().y) > HEIGHT)) return;
    if (goal && !chosen && distance >= nearest) return;
    goal = at;
    nearest = chosen ? 0.0 : distance;
  };
  const auto ready = [&](const std::vector<int>& ready_at, int spot) {
    return turn.tick >= ready_at[static_cast<std::size_t>(spot)];
  };
  const bool carrying = actor.carries_special();
  for (std::size_t i = 0; !carrying && i < match_.rpg_available_at.size(); ++i)
    if (turn.tick >= match_.rpg_available_at[i]) offer(map_->rpg_spots[i], LAUNCHER_RANGE);
  for (const ZrvHeavy::HeavySpot& spot : heavy_spots_) {
    if (spot.kind == Kind::mounted_mg && gunner(actor) && turn.tick >= actor.next_mount_tick &&
        !match_.combat.seat_taken(spot.index) && !seat_claimed(actor, spot.seat))
      offer(spot.seat, HEAVY_RANGE);
    if (spot.kind == Kind::belt_mg && !carrying && ready(match_.combat.belt_ready_at, spot.index))
      offer(spot.position, HEAVY_RANGE);
    if (spot.kind == Kind::armor && actor.armor < LITTLE_ARMOR &&
        ready(match_.combat.armor_ready_at, spot.index))
      offer(spot.position, ARMOR_RANGE);
  }
  return goal;
}

bool ZrvBots::seat_claimed(const ZrvActor& actor, const Vec3& seat) const {
  return std::ranges::any_of(match_.actors, [&](const auto& other) {
    return other->is_bot && other->alive() && other->actor_id < actor.actor_id && gunner(*other) &&
           glm::distance(other->position(), seat) < HEAVY_RANGE;
  });
}

bool ZrvBots::wants_mount(const Turn& turn) const {
  const ZrvActor& actor = turn.actor;
  return actor.mounted < 0 && gunner(actor) && turn.tick >= actor.next_mount_tick &&
         match_.combat.free_turret_near(actor) >= 0;
}

}  // namespace zrv
