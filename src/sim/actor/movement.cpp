#include <algorithm>

#include "sim/actor/actor.h"
#include "sim/actor/cover.h"
#include "sim/hazards/powerups.h"
#include "sim/heavy/geometry.h"
#include "sim/map/arena.h"

namespace zrv {

namespace {

// Keeps a standing fighter in touch with the floor.
constexpr double FLOOR_PUSH = -0.1;

}  // namespace

double ZrvActor::speed_mult(int at_tick) const {
  if (at_tick < 0) at_tick = state_tick;
  double factor = ZrvRules::row(loadout.armor).speed_mult;
  if (weapon.id != Slot::special) factor *= ZrvRules::stats(weapon).speed_mult;
  if (crouched) factor *= ZrvHeavy::CROUCH.speed_mult;
  if (ZrvHeavy::carrying_belt(*this)) factor *= ZrvHeavy::BELT.speed_mult;
  if (shoes_until > at_tick) factor *= ZrvPowerupSim::SHOES_SPEED;
  return factor;
}

Vec3 ZrvActor::wish_motion(const Command& command, int tick) const {
  const bool sprint = command.sprint && !crouched && !ZrvHeavy::carrying_belt(*this);
  const double speed = (sprint ? ZrvRules::SPRINT : ZrvRules::WALK) * speed_mult(tick);
  return turned(limited(Vec3{command.move_x, 0.0, command.move_y}, 1.0), yaw) * speed;
}

void ZrvActor::step_mounted(const Command& command) {
  yaw = ZrvHeavy::clamp_yaw(yaw, mount_yaw);
  pitch = ZrvHeavy::clamp_pitch(pitch);
  view_mode = command.view_mode;
  place(ZrvHeavy::seat(mount_at, yaw), Vec3{0.0}, true);
}

void ZrvActor::step(const std::optional<Command>& given, int tick, bool movement_only) {
  if (!alive()) return;
  if (!movement_only) state_tick = tick;
  if (given && !ZrvRules::valid_command(*given, tick, -1)) return;
  Command command = given.value_or(ZrvRules::command(tick, last_sequence + 1));
  if (!given) command.weapon_slot = weapon_slot;

  if (!movement_only) {
    select_weapon(command.weapon_slot, tick);
    select_throwable(command.throwable.value_or(throwable));
  }
  yaw = command.yaw;
  pitch = command.pitch;
  if (command.crouch) set_crouched(*command.crouch);
  if (mounted >= 0) {
    step_mounted(command);
    return;
  }

  view_mode = command.view_mode;
  // The wish is worked out before cover may change the crouch; prediction must replay it in this order.
  const Vec3 wish = wish_motion(command, tick);
  const Vec3 level = ZrvCover::steer(*this, command, wish, tick);
  Motion motion = motion_;
  motion.velocity = {level.x, motion.velocity.y + ZrvRules::GRAVITY / ZrvRules::HZ, level.z};
  if (motion.grounded) motion.velocity.y = command.jump ? ZrvRules::JUMP : FLOOR_PUSH;
  motion = arena_.world().slide(motion, ZrvRules::TICK_SECONDS);
  place(motion.feet, motion.velocity, motion.grounded);

  if (movement_only || !command.reload) return;
  weapon = ZrvRules::begin_reload(weapon, tick);
  if (dual_active(tick) && offhand) offhand = ZrvRules::begin_reload(*offhand, tick);
  if (weapon.reload_until_tick > tick || (offhand && offhand->reload_until_tick > tick)) lace_until = 0;
}

}  // namespace zrv
