// Where a bot looks, how well he aims and when he pulls the trigger.
#include "sim/bots/aim.h"

#include <algorithm>

#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace BotAim {

double gate(double distance) {
  return std::clamp(std::atan2(0.9, std::max(distance, 0.1)), 0.04, 0.1);
}

double lob_pitch(double flat, double rise) {
  constexpr double SPEED = ZrvRules::GRENADE_THROW_SPEED;
  const double reach = std::clamp(0.8 * flat * -ZrvRules::GRAVITY / (SPEED * SPEED), 0.0, 1.0);
  const double angle = 0.5 * std::asin(reach) + std::clamp(rise / std::max(flat, 1.0), -0.2, 0.4);
  return std::clamp(angle - 0.18, -PI / 6, PI / 3);
}

// Most of a small difference at once, the rest later; never faster than the hand.
double turn_step(double difference, double fastest, double share) {
  if (std::abs(difference) < fastest) difference *= share;
  return std::clamp(difference, -fastest, fastest);
}

}  // namespace BotAim

void ZrvBots::refresh_aim_error(const Turn& turn) const {
  constexpr int TICKS = 10;
  BotMemory& memory = turn.memory;
  if (turn.tick < memory.aim_until) return;
  memory.aim_until = turn.tick + TICKS;
  const int bucket = turn.tick / TICKS;
  const double settle = std::clamp(1.0 - (turn.tick - memory.seen_tick) / 90.0, 0.35, 1.0);
  const Vec3& velocity = turn.actor.velocity();
  const double speed = std::hypot(velocity.x, velocity.z) / ZrvRules::WALK;
  const double size = turn.skill.aim_error * settle * (1.0 + 0.8 * std::clamp(speed, 0.0, 1.0));
  memory.aim_offset = {(2.0 * turn.noise(29, bucket) - 1.0) * size,
                       (2.0 * turn.noise(31, bucket) - 1.0) * size * 0.6};
}

// Fires in bursts. Each call counts as a moment in which he could fire.
bool ZrvBots::burst_ready(const Turn& turn) const {
  BotMemory& memory = turn.memory;
  if (turn.tick < memory.rest_until) return false;
  const int bucket = turn.tick / 20;
  if (memory.burst_until == 0 || turn.tick > memory.burst_until + 1)
    memory.burst_until = turn.tick + 8 + static_cast<int>(10.0 * turn.noise(37, bucket));
  if (turn.tick < memory.burst_until) return true;
  memory.rest_until = turn.tick + 4 + static_cast<int>(6.0 * turn.noise(41, bucket));
  memory.burst_until = 0;
  return false;
}

// Aims at the enemy's chest, which lies lower when he crouches, as does the bot's own eye.
double ZrvBots::pitch_to_target(const Turn& turn) const {
  const ZrvActor* enemy = match_.get_actor(turn.memory.target);
  const Vec3 way = *turn.memory.position - turn.actor.position();
  const double rise =
      ZrvHeavy::hit_top(enemy && enemy->crouched) - ZrvHeavy::shot_height(turn.actor.crouched);
  return std::atan2(way.y + rise, std::hypot(way.x, way.z));
}

// Who waits looks about instead of staring at one wall.
double ZrvBots::glance(const Turn& turn) const {
  constexpr int SHORTEST = 40;
  constexpr double IN_COVER = 0.65, IN_OPEN = 1.3, VIEW = 4.0;
  const ZrvActor& actor = turn.actor;
  BotMemory& memory = turn.memory;
  if (turn.tick < memory.look_until) return memory.look_yaw;
  memory.look_until = turn.tick + SHORTEST + static_cast<int>(SHORTEST * turn.noise(61, turn.tick));
  const double side = 2.0 * turn.noise(67, turn.tick) - 1.0;
  if (turn.in_cover()) {
    memory.look_yaw = BotAim::yaw_along(map_->cover->point(actor.cover_id).facing) + side * IN_COVER;
    return memory.look_yaw;
  }
  const Vec3 eye = actor.position() + UP * ZrvHeavy::eye_height(actor);
  memory.look_yaw = actor.yaw + side * IN_OPEN;
  if (!match_.arena.visible_between(eye, eye + forward(memory.look_yaw) * VIEW))
    memory.look_yaw = actor.yaw - side * IN_OPEN;
  return memory.look_yaw;
}

}  // namespace zrv
