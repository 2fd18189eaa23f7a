// Hands and feet: turns what a bot wants into this tick's command.
#include <algorithm>

#include "sim/actor/cover.h"
#include "sim/bots/aim.h"
#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr double AT_END = 0.45;
constexpr double FAR = 8.0;    // worth a sprint
constexpr double AHEAD = 0.4;  // sprinting goes only where he looks
constexpr double EARLY_RELOAD = 0.35;

bool moves(const Vec3& move) {
  return glm::dot(move, move) > 0.0;
}

}  // namespace

void ZrvBots::motor(const Turn& turn, Command& command) {
  ZrvActor& actor = turn.actor;
  const bool stays = turn.in_cover() || actor.mounted >= 0;
  Vec3 move = stays ? Vec3{0.0} : way_ahead(turn);
  const bool break_out = moves(move) && caught_by_cover(turn, move);
  const View wanted = choose_view(turn, move);
  turn_view(actor, wanted, command);
  if (turn.lobbing() || turn.memory.cook_until >= 0) lob(turn, wanted, command);

  move = past_obstacle(turn, around_flames(turn, move));

  const double range = turn.known() ? turn.threat_distance() : 50.0;
  const bool can_shoot = turn.memory.visible && range < BotTuning::fire_metres && !turn.reacting() &&
                         std::abs(wrap_angle(wanted.yaw - actor.yaw)) < BotAim::gate(range);
  if (turn.in_cover())
    fight_from_cover(turn, can_shoot, command);
  else
    fight_in_open(turn, can_shoot, command);

  const bool sprint =
      wants_sprint(turn, move) && std::abs(wrap_angle(BotAim::yaw_along(move) - command.yaw)) <= AHEAD;
  const Vec3 own = turned(move, -command.yaw);
  command.move_x = std::clamp(own.x, -1.0, 1.0);
  command.move_y = std::clamp(own.z, -1.0, 1.0);
  command.sprint = (sprint && !command.fire) || break_out;
  if (break_out) command.fire = false;
  handle_items(turn, command);
}

Vec3 ZrvBots::way_ahead(const Turn& turn) {
  BotMemory& memory = turn.memory;
  pass_waypoints(turn);
  if (memory.path.empty()) return Vec3{0.0};
  Vec3 way = memory.path.front() - turn.actor.position();
  way.y = 0.0;
  const double length = glm::length(way);
  if (memory.path.size() == 1 && length < AT_END) memory.path.clear();
  return length < (memory.path.empty() ? AT_END : 0.01) ? Vec3{0.0} : way / length;
}

// A bot holds still before the start, in cover, and so close to it that it takes in whoever stands still.
bool ZrvBots::holds_still(const Turn& turn) const {
  const int spot = turn.memory.cover_target;
  return waits_for_start() || turn.in_cover() ||
         (spot >= 0 &&
          flat_distance(turn.actor.position(), map_->cover->point(spot).position) < ZrvCover::SNAP_RADIUS);
}

// Cover takes in whoever walks up to it, but not who runs past. So a bot runs past the one that isn't his.
bool ZrvBots::caught_by_cover(const Turn& turn, const Vec3& move) const {
  const ZrvActor& actor = turn.actor;
  if (actor.cover_id >= 0 || !map_->cover || turn.tick < actor.cover_until) return actor.cover_id >= 0;
  const int near = map_->cover->nearest(actor.position(), ZrvCover::SNAP_RADIUS);
  return near >= 0 && near != turn.memory.cover_target &&
         glm::dot(move, map_->cover->point(near).facing) >= ZrvCover::ENTER_PUSH;
}

// Plans know nothing of vehicles and other fighters. A bot who is stopped by one steps aside, where there is
// room, and further each time.
Vec3 ZrvBots::past_obstacle(const Turn& turn, const Vec3& move) const {
  constexpr double HALTED = 0.3, ROOM = 1.2;  // share of his speed, metres
  constexpr int PATIENCE = 6, DETOUR_TICKS = 10, FREE_TICKS = 90;
  BotMemory& memory = turn.memory;
  if (!moves(move)) return move;
  const ZrvActor& actor = turn.actor;
  if (turn.tick < memory.detour_until)
    return at_edge(actor.position(), memory.detour) ? Vec3{0.0} : memory.detour;
  const double speed = std::hypot(actor.velocity().x, actor.velocity().z);
  const bool halted = speed < HALTED * ZrvRules::WALK * actor.speed_mult(turn.tick);
  memory.halted_ticks = halted ? memory.halted_ticks + 1 : 0;
  if (memory.halted_ticks <= PATIENCE) return move;

  const Vec3 chest = actor.position() + UP * ZrvArena::CHEST;
  memory.detours = turn.tick - memory.detour_until < FREE_TICKS ? memory.detours + 1 : 1;
  memory.detour_until = turn.tick + DETOUR_TICKS * memory.detours;
  memory.detour = turned(move, memory.detours % 2 == 0 ? PI / 2 : -PI / 2);
  if (match_.arena.world().blocked(chest, chest + memory.detour * ROOM, WALK_MASK))
    memory.detour = -memory.detour;
  memory.halted_ticks = 0;
  memory.strafe = -memory.strafe;
  return memory.detour;
}

// Goes along the edge of flames instead of into them. Where there is no room he waits until they are out.
Vec3 ZrvBots::around_flames(const Turn& turn, const Vec3& move) const {
  constexpr double STEP = 0.8, ROOM = 1.2;
  constexpr int SAME_FIRE = 20;
  const ZrvActor& actor = turn.actor;
  const Vec3& at = actor.position();
  if (match_.fire_sim.areas.empty() || !moves(move) || fire_at(actor, at)) return move;
  const ZrvFireSim::Area* fire = fire_at(actor, at + move * STEP);
  if (!fire) return move;
  BotMemory& memory = turn.memory;
  const auto beyond =
      std::ranges::find_if(memory.path, [&](const Vec3& point) { return !fire_at(actor, point); });
  if (beyond == memory.path.end()) return Vec3{0.0};
  const Vec3 out{at.x - fire->position.x, 0.0, at.z - fire->position.z};
  const Vec3 left = turned(out / std::max(glm::length(out), 0.1), -PI / 2);
  // Once he has begun on one side he stays on it, though his way may change.
  if (turn.tick > memory.round_flames_until)
    memory.flames_side = glm::dot(left, *beyond - at) < 0.0 ? -1.0 : 1.0;
  memory.round_flames_until = turn.tick + SAME_FIRE;
  const Vec3 edge = left * memory.flames_side, chest = at + UP * ZrvArena::CHEST;
  return match_.arena.world().blocked(chest, chest + edge * ROOM, WALK_MASK) ? Vec3{0.0} : edge;
}

// An enemy who has just gone out of sight may come back any moment.
bool ZrvBots::expects_target(const Turn& turn) {
  constexpr int MOMENT = 25;
  return turn.tick - turn.memory.last_seen < MOMENT && turn.memory.state != BotState::retreat;
}

// Decides where the bot looks, and in an open fight also where he steps.
ZrvBots::View ZrvBots::choose_view(const Turn& turn, Vec3& move) const {
  const ZrvActor& actor = turn.actor;
  const BotMemory& memory = turn.memory;
  const Haste fighting{turn.skill.turn_deg, 0.55};
  View view{actor.yaw, 0.0, fighting};
  const bool stands = !moves(move);
  if (memory.visible) {
    const Vec3 way = *memory.position - actor.position();
    refresh_aim_error(turn);
    view.yaw = BotAim::yaw_along(way) + memory.aim_offset.x;
    view.pitch = pitch_to_target(turn) + memory.aim_offset.y;
    if (turn.startled())
      move = Vec3{0.0};
    else if (stands && !holds_still(turn) && glm::length(way) < BotTuning::fire_metres)
      move = strafe(turn, way);
  } else if (turn.known() && (stands || expects_target(turn))) {
    view.yaw = BotAim::yaw_along(*memory.position - actor.position());
  } else if (!stands) {
    view = {yaw_ahead(turn, move), 0.0, WALKING};
  } else {
    view = {glance(turn), 0.0, WAITING};
  }
  if (turn.lobbing()) {
    const Vec3 way = *memory.grenade_at - actor.position();
    view = {BotAim::yaw_along(way), BotAim::lob_pitch(std::hypot(way.x, way.z), way.y), fighting};
  }
  return view;
}

// The direction in which the way leads in a few steps: nobody looks from one of its corners to the next.
double ZrvBots::yaw_ahead(const Turn& turn, const Vec3& move) {
  constexpr double LOOK = 4.0, NEAR = 0.5;
  const Vec3& here = turn.actor.position();
  Vec3 at = here;
  double left = LOOK;
  for (const Vec3& point : turn.memory.path) {
    const double step = flat_distance(at, point);
    at += (point - at) * (step > left ? left / step : 1.0);
    left -= step;
    if (left <= 0.0) break;
  }
  return BotAim::yaw_along(flat_distance(here, at) > NEAR ? at - here : move);
}

void ZrvBots::turn_view(const ZrvActor& actor, const View& wanted, Command& command) {
  const double fastest = wanted.haste.degrees * (PI / 180.0) / ZrvRules::HZ;
  command.yaw = wrap_angle(
      actor.yaw + BotAim::turn_step(wrap_angle(wanted.yaw - actor.yaw), fastest, wanted.haste.share));
  command.pitch = std::clamp(actor.pitch + BotAim::turn_step(wanted.pitch - actor.pitch, fastest, 0.6),
                             -ZrvRules::MAX_PITCH, ZrvRules::MAX_PITCH);
}

// Holds the grenade once the aim is right, and lets it go when it has cooked.
void ZrvBots::lob(const Turn& turn, const View& wanted, Command& command) const {
  BotMemory& memory = turn.memory;
  if (memory.cook_until < 0 && std::abs(wrap_angle(wanted.yaw - command.yaw)) < 0.06 &&
      std::abs(wanted.pitch - command.pitch) < 0.05) {
    memory.cook_until = turn.tick + std::max(1, turn.skill.cook_ticks);
    memory.grenade_until = memory.cook_until + 2;
  }
  if (memory.cook_until < 0) return;
  command.grenade = turn.tick < memory.cook_until;
  if (command.grenade) return;
  memory.cook_until = -1;
  memory.grenade_until = 0;
  memory.grenade_at.reset();
}

void ZrvBots::fight_from_cover(const Turn& turn, bool can_shoot, Command& command) const {
  const ZrvActor& actor = turn.actor;
  BotMemory& memory = turn.memory;
  if (turn.tick >= memory.phase_until) {
    const bool hide =
        memory.peek || actor.weapon.ammo <= 0 || actor.weapon.reload_until_tick > turn.tick || !turn.known();
    memory.peek = !hide;
    const auto& [shortest, longest] = hide ? turn.skill.hide_ticks : turn.skill.burst_ticks;
    const double share = turn.noise(hide ? 17 : 19, turn.tick / 7);
    memory.phase_until = turn.tick + static_cast<int>(shortest + (longest - shortest) * share);
  }
  const bool out = memory.peek && !turn.lobbing();
  command.aim = out;
  command.fire = out && can_shoot && actor.cover_peek && burst_ready(turn);
}

void ZrvBots::fight_in_open(const Turn& turn, bool can_shoot, Command& command) const {
  turn.memory.peek = false;
  command.fire = can_shoot && !turn.lobbing() && burst_ready(turn);
  command.aim = command.fire;
}

// The bot steps sideways, and away from enemies who are close or nearer to those who are far.
Vec3 ZrvBots::strafe(const Turn& turn, const Vec3& way) const {
  constexpr double CLOSE = 6.0, DISTANT = 28.0, INWARDS = 0.35;
  BotMemory& memory = turn.memory;
  const double skill = turn.skill.strafe, flat = std::hypot(way.x, way.z);
  if (skill <= 0.0 || flat < 0.1) return Vec3{0.0};
  if (turn.tick >= memory.strafe_until) {
    const double draw = turn.noise(43, turn.tick / 5);
    memory.strafe = draw < 0.5 ? 1.0 : draw > 0.5 + 0.5 * skill ? 0.0 : -1.0;
    memory.strafe_until = turn.tick + 18 + static_cast<int>(30.0 * turn.noise(47, turn.tick / 5));
  }
  const Vec3 ahead{way.x / flat, 0.0, way.z / flat};
  const Vec3 sideways = turned(ahead, PI / 2) * memory.strafe;
  const double keep = flat < CLOSE ? -0.6 : flat > DISTANT ? 0.5 : 0.0;
  // A bot who takes a zone stays around its middle.
  const Vec3 inwards = takes_zone(turn) ? zone_at(memory.zone) - turn.actor.position() : Vec3{0.0};
  const Vec3 step = limited(sideways * 0.8 + ahead * keep + Vec3{inwards.x, 0.0, inwards.z} * INWARDS, 1.0);
  if (!at_edge(turn.actor.position(), step)) return step;
  memory.strafe = -memory.strafe;
  return Vec3{0.0};
}

bool ZrvBots::wants_sprint(const Turn& turn, const Vec3& move) const {
  const Vec3& at = turn.actor.position();
  if (turn.memory.visible || !moves(move)) return false;
  if (turn.leader && glm::distance(at, turn.leader->position()) > FAR) return true;
  return !turn.lobbing() && turn.memory.state != BotState::engage &&
         glm::distance(at, turn.memory.move_goal.value_or(at)) > FAR &&
         turn.noise(23, turn.tick / 90) < turn.skill.sprint;
}

void ZrvBots::handle_items(const Turn& turn, Command& command) const {
  ZrvActor& actor = turn.actor;
  const BotMemory& memory = turn.memory;
  const bool gone = memory.want_slot == Slot::special && !actor.carries_special();
  if (!turn.lobbing() && !command.fire)
    command.weapon_slot = static_cast<int>(gone ? Slot::rifle : memory.want_slot);

  const WeaponState& weapon = actor.weapon;
  const bool idle = turn.in_cover() ? !memory.peek : !memory.visible && !turn.known();
  command.reload = weapon.ammo <= 0 || (weapon.id != Slot::special && weapon.reload_until_tick == 0 && idle &&
                                        weapon.ammo < EARLY_RELOAD * ZrvRules::capacity(weapon));
  command.medkit = memory.want_medkit && !memory.visible;

  const bool free_hands =
      !turn.lobbing() && memory.state != BotState::retreat && memory.state != BotState::follow;
  if (free_hands && wants_mount(turn)) {
    // Only a fresh press counts, so the button goes up and down.
    command.interact = !actor.interact_latch;
    actor.mount_tick = turn.tick;
  }
}

}  // namespace zrv
