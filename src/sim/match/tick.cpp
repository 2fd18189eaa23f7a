/*
 * Advances the match by one tick. A command from the queue or the bot code moves an actor and then
 * goes to combat, call-ins and shooting; after the actors come combat, powerups and, once the
 * match is active, the timed hazards, zones and scores. History is recorded before anyone moves,
 * and the end is decided last, on this tick's scores. Nearly everything compares against tick, so
 * it goes up before the first rule that reads it.
 */
#include <algorithm>

#include "sim/match/match.h"

namespace zrv {

namespace {

constexpr int WARMUP_TICKS = 150;
constexpr double LOWEST = -20.0;  // nobody gets here but by a way out of the arena

}  // namespace

void ZrvMatch::step() {
  if (phase == Phase::finishing) return;
  release_departed();
  ++tick;
  step_warmup();
  record_history();
  for (ZrvActor* actor : actor_list()) step_actor(*actor);
  // Commands for the current tick stay until the next step; just the older ones go.
  std::erase_if(commands_, [&](const QueuedCommand& queued) { return queued.tick < tick; });
  combat.step();
  powerups.step();
  // Combat and powerups run in warmup as well, but nothing below does, so no score can build up
  // before the match is active.
  if (phase != Phase::active) return;

  step_call_ins();
  step_grenades();
  fire_sim.step();
  environment_sim.step();
  if (ZrvModes::has_zones(mode)) step_zones();
  // With no teams to score, the two team scores carry the pair from leader_kills and are rewritten
  // each active tick.
  if (mode == Mode::ffa) {
    const ZrvModes::TopScores top = leader_kills();
    red_score = top.first;
    blue_score = top.second;
  }
  if (const auto decision = end_decision()) finish(*decision);
}

void ZrvMatch::step_warmup() {
  if (phase == Phase::warmup) {
    const bool present =
        std::ranges::any_of(actors, [](const auto& a) { return !a->is_bot && a->connected; });
    // The count falls back to 0 when readiness or the last connected human goes, so the ticks must
    // come in a row: a gap after 149 starts it over.
    eligible_warmup_ticks = warmup_ready && present ? eligible_warmup_ticks + 1 : 0;
    if (eligible_warmup_ticks >= WARMUP_TICKS) phase = Phase::active;
  }
  // Not an else: the tick that ends the warmup already counts as active.
  if (phase == Phase::active) ++active_ticks;
}

void ZrvMatch::record_history() {
  // A ring indexed by tick, so the newest entry replaces the oldest. It holds where actors stood
  // before this tick's commands.
  PastTick& now = history_[static_cast<std::size_t>(tick) % history_.size()];
  now.count = 0;
  for (const auto& actor : actors) {
    now.actors[static_cast<std::size_t>(now.count++)] = {actor->actor_id, actor->life_id, actor->position()};
    actor->crouch_ring[static_cast<std::size_t>(tick) % actor->crouch_ring.size()] = actor->crouched;
  }
  history_size_ = std::min(history_size_ + 1, static_cast<int>(history_.size()));
}

// The order is law: events, prediction and every rule rely on it.
void ZrvMatch::step_actor(ZrvActor& actor) {
  actor.state_tick = tick;
  const bool active = phase == Phase::active;
  if (active && !actor.is_bot && actor.connected) ++actor.participated_ticks;
  if (!actor.alive()) {
    // Homies stay dead; others wait RESPAWN_TICKS from their death.
    if (actor.homie_owner == 0 && tick - actor.death_tick >= ZrvRules::RESPAWN_TICKS) respawn(actor);
    return;
  }
  const Command command = actor.is_bot ? bot_command(actor) : human_command(actor);
  actor.step(command, tick);
  if (actor.position().y < LOWEST) {
    respawn(actor);
    // The command was meant for the old life, so the new one must not shoot or use anything with
    // it.
    return;
  }
  if (active && command.call_in != CallIn::none) call_in(actor, command.call_in);
  combat.actor_command(actor, command, active);
  powerups.check_actor(actor);
  if (command.medkit) use_medkit(actor);
  if (active) check_rpg_pickup(actor);
  if (active && command.fire && tick >= actor.phone_until) shoot(actor, command);
}

Command ZrvMatch::bot_command(ZrvActor& actor) {
  const bool homie = actor.homie_owner > 0;
  Command command = ZrvRules::command(tick, actor.last_sequence + 1);
  command.weapon_slot = actor.weapon_slot;
  // A fresh homie keeps the idle command above for PHONE_TICKS.
  if (!homie || tick - actor.spawn_tick >= ZrvRules::PHONE_TICKS)
    command = bots.command(actor, tick, revealed_for(actor), homie ? get_actor(actor.homie_owner) : nullptr);
  // Comes after bots.command, which replaces the whole command and would wipe the choice.
  if (phase == Phase::active && !homie) command.call_in = bot_call_choice(actor);
  combat.bot_command(actor, command);
  return command;
}

Command ZrvMatch::human_command(ZrvActor& actor) {
  const std::optional<Command> queued = take_command(actor.actor_id, tick);
  // A refused command falls through to the held one, and last_sequence moves on acceptance alone.
  if (queued && actor.connected && ZrvRules::valid_command(*queued, tick, actor.last_sequence)) {
    actor.last_command_tick = tick;
    actor.last_sequence = queued->sequence;
    actor.held_command = queued;
    return *queued;
  }
  // The hold is measured from the last accepted command, since held ones don't renew
  // last_command_tick. Disconnecting ends it at once.
  if (actor.connected && actor.held_command && tick - actor.last_command_tick <= ZrvRules::HOLD_TICKS)
    return ZrvRules::held(*actor.held_command, tick);
  actor.held_command.reset();
  // Keeps weapon and view direction, so an actor without input stands still instead of turning to
  // the default angles.
  Command idle = ZrvRules::command(tick, actor.last_sequence + 1);
  idle.weapon_slot = actor.weapon_slot;
  idle.yaw = actor.yaw;
  idle.pitch = actor.pitch;
  return idle;
}

}  // namespace zrv
