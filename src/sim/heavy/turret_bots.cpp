#include "sim/heavy/combat.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int QUIET_TICKS = 180;
constexpr int LEAST_STAY_TICKS = 240;
constexpr int AWAY_TICKS = 600;
constexpr int LEAST_HEALTH = 35;

bool threat_in_arc(const ZrvActor& actor, const BotMemory* memory, double turret_yaw) {
  if (!memory || !memory->position) return true;
  const Vec3 to = *memory->position - actor.position();
  return std::abs(wrap_angle(std::atan2(-to.x, -to.z) - turret_yaw)) < ZrvHeavy::HALF_ARC;
}

}  // namespace

void ZrvCombatSim::bot_command(ZrvActor& actor, Command& command) {
  if (actor.mounted < 0 || actor.mounted >= static_cast<int>(turrets.size())) return;
  const Turret& turret = turrets[static_cast<std::size_t>(actor.mounted)];
  command.move_x = command.move_y = 0.0;
  command.sprint = command.jump = false;
  if (turret.locked) command.fire = false;

  const BotMemory* memory = world.bots.memory(actor.actor_id);
  const int last_seen = memory ? memory->last_seen : -1000;
  const bool bored = world.tick - last_seen > QUIET_TICKS && world.tick - actor.mount_tick > LEAST_STAY_TICKS;
  const bool behind = memory && memory->visible && !threat_in_arc(actor, memory, turret.yaw);
  const bool leaves = bored || behind || actor.health < LEAST_HEALTH;
  if (leaves) actor.next_mount_tick = world.tick + AWAY_TICKS;
  command.interact = leaves && !actor.interact_latch;
}

}  // namespace zrv
