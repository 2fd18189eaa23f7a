#include <limits>

#include "base/random.h"
#include "sim/bots/bots.h"
#include "sim/match/match.h"

namespace zrv {

BotMemory::BotMemory(const ZrvActor& actor, int tick)
    : life(actor.life_id),
      seen_tick(tick),
      next_sense_tick(tick),
      next_tactic_tick(tick),
      next_navigation_tick(tick),
      last_position(actor.position()),
      last_progress_tick(tick),
      phase_until(tick),
      aim_until(tick),
      strafe_until(tick),
      look_until(tick) {}

double ZrvBots::Turn::noise(int salt, int bucket) const {
  constexpr int STEPS = 10007;
  const std::int64_t seed = (std::int64_t{actor.actor_id} << 48) ^ (std::int64_t{salt} << 32) ^ bucket;
  return static_cast<double>(Random(static_cast<std::uint64_t>(seed)).bits() % STEPS) / STEPS;
}

double ZrvBots::Turn::threat_distance() const {
  return known() ? glm::distance(actor.position(), *memory.position)
                 : std::numeric_limits<double>::infinity();
}

bool ZrvBots::Turn::in_cover() const {
  return actor.cover_id >= 0 && actor.cover_id == memory.cover_target;
}

ZrvBots::ZrvBots(ZrvMatch& match, const std::optional<BotTuning>& tuning) : match_(match), tuning_(tuning) {}

void ZrvBots::use_map(const ZrvMapData& map) {
  map_ = &map;
  heavy_spots_ = ZrvHeavy::heavy_weapon_spots(map.heavy);
  memory_.clear();
  assignments_.clear();
}

const BotMemory* ZrvBots::memory(int actor_id) const {
  const auto at = memory_.find(actor_id);
  return at == memory_.end() ? nullptr : &at->second;
}

void ZrvBots::forget(int actor_id) {
  memory_.erase(actor_id);
  assignments_.erase(actor_id);
}

Command ZrvBots::command(ZrvActor& actor, int tick, bool revealed, const ZrvActor* leader) {
  Command command = ZrvRules::command(tick, tick);
  command.yaw = actor.yaw;
  command.pitch = actor.pitch;
  command.weapon_slot = actor.weapon_slot;
  if (!tuning_ || !map_ || map_->routes.empty()) return command;

  BotMemory& memory = memory_.try_emplace(actor.actor_id, actor, tick).first->second;
  if (memory.life != actor.life_id) memory = BotMemory(actor, tick);
  if (leader && !leader->alive()) leader = nullptr;
  const Turn turn{actor,    memory, tick,
                  revealed, leader, tuning_->skills[static_cast<std::size_t>(difficulty_)]};
  track_target(turn);
  if (tick >= memory.next_sense_tick && !waits_for_start()) sense(turn);
  if (tick - memory.last_seen > BotTuning::memory_ticks && (memory.target != 0 || memory.position))
    forget_threat(turn);
  if (tick >= memory.next_tactic_tick && !waits_for_start()) think(turn);
  if (tick >= memory.next_navigation_tick) navigate(turn);
  motor(turn, command);
  return command;
}

// Bots stand still during the warm-up and notice nobody: whoever ran ahead would stand before the enemy's
// guns when shots begin to count, and whoever is in a bot's sights then is dead at once.
bool ZrvBots::waits_for_start() const {
  return match_.phase == Phase::warmup;
}

// The bot's plan was made for this threat and goes with it, so he thinks again at once. A bot on the retreat
// runs on.
void ZrvBots::forget_threat(const Turn& turn) {
  BotMemory& memory = turn.memory;
  memory.target = 0;
  memory.visible = false;
  memory.position.reset();
  memory.next_tactic_tick = turn.tick;
  if (memory.state != BotState::retreat) take_cover(memory, -1);
}

}  // namespace zrv
