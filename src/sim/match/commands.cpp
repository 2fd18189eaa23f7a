/*
 * Takes in the commands of human players and keeps them in `commands_` until their tick. `submit`
 * vets a command against the fighter's life, sequence and turning rate before it is queued;
 * `take_command` hands out the one for a given tick and removes it. `clear_commands` drops all
 * that is queued or held for a fighter.
 */
#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

// Input turns at exactly the highest rate, so rounding needs a little room.
constexpr double TURN_MARGIN = 0.0001;

bool turns_too_fast(const ZrvActor& actor, const Command& command) {
  // Counts at least one tick, so a second command for the same tick may still turn by one tick's
  // worth. From tick 100 to 103 the limit is three times the rate.
  const double elapsed =
      static_cast<double>(std::max<std::int64_t>(1, command.tick - actor.last_command_tick));
  const double limit = ZrvRules::TURN_PER_TICK * elapsed + TURN_MARGIN;
  return std::abs(wrap_angle(command.yaw - actor.yaw)) > limit ||
         std::abs(command.pitch - actor.pitch) > limit;
}

}  // namespace

bool ZrvMatch::submit(int actor_id, const Command& command) {
  ZrvActor* actor = get_actor(actor_id);
  if (!actor || actor->is_bot || !actor->alive()) return false;
  if (!ZrvRules::valid_command(command, tick, actor->last_received_sequence)) return false;
  if (command.tick < actor->spawn_tick || turns_too_fast(*actor, command)) return false;
  // A late command runs on the next tick: at tick 50, one for 48 is due at 51, while one for 53
  // waits until 53.
  const int due = std::max(tick + 1, static_cast<int>(command.tick));
  // The result is dropped on purpose: this clears an earlier command for the same tick, so that a
  // fighter has at most one per tick.
  take_command(actor_id, due);
  commands_.push_back({actor_id, due, command});
  actor->last_received_sequence = command.sequence;
  return true;
}

std::optional<Command> ZrvMatch::take_command(int actor_id, int at_tick) {
  const auto queued = std::ranges::find_if(
      commands_, [&](const QueuedCommand& q) { return q.actor_id == actor_id && q.tick == at_tick; });
  if (queued == commands_.end()) return std::nullopt;
  const Command command = queued->command;
  commands_.erase(queued);
  return command;
}

void ZrvMatch::clear_commands(ZrvActor& actor) {
  erase_commands(actor.actor_id);
  actor.held_command.reset();
  if (actor.velocity().x == 0.0 && actor.velocity().z == 0.0) return;
  // Keeps the vertical speed, so somebody in the air goes on falling.
  actor.place(actor.position(), {0.0, actor.velocity().y, 0.0}, actor.grounded());
}

void ZrvMatch::erase_commands(int actor_id) {
  std::erase_if(commands_, [&](const QueuedCommand& queued) { return queued.actor_id == actor_id; });
}

}  // namespace zrv
