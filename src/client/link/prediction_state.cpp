#include "client/link/prediction_state.h"

#include <algorithm>

#include "sim/actor/actor.h"
#include "sim/actor/cover.h"
#include "sim/wire/snapshot.h"

namespace zrv {

bool ZrvPredictionState::predict(const Command& command) {
  if (!actor_.alive() || pending_.size() >= MAX_PENDING) return false;
  if (!ZrvRules::valid_command(command, command.tick, last_sequence_)) return false;
  take_back(command.tick);
  hold(command.tick);
  last_ = command;
  last_sequence_ = command.sequence;
  run(pending_.emplace_back(Step{command, {}}));
  constexpr std::size_t SLACK = 8;
  if (outcomes_.size() > MAX_PENDING + SLACK)
    outcomes_.erase(outcomes_.begin(),
                    outcomes_.lower_bound(last_sequence_ - static_cast<std::int64_t>(MAX_PENDING)));
  return true;
}

bool ZrvPredictionState::run_on() {
  if (!last_ || !actor_.alive()) return false;
  const std::int64_t before = step_tick_;
  hold(step_tick_ + 2);
  return step_tick_ > before;
}

// Repeats the last command, as the server does in ticks for which it gets none.
void ZrvPredictionState::hold(std::int64_t until_tick) {
  if (!last_) return;
  const std::int64_t end = std::min(until_tick, last_->tick + 1 + ZrvRules::HOLD_TICKS);
  for (std::int64_t tick = step_tick_ + 1; tick < end; ++tick)
    run(pending_.emplace_back(Step{ZrvRules::held(*last_, tick), {}}));
}

// Takes back the steps in which he ran on without a command, since the server gets one for them after all.
void ZrvPredictionState::take_back(std::int64_t from_tick) {
  const auto first =
      std::ranges::find_if(pending_, [&](const Step& step) { return step.command.tick >= from_tick; });
  if (first == pending_.end()) return;
  actor_.place(first->before.position, first->before.velocity, first->before.grounded);
  pending_.erase(first, pending_.end());
  step_tick_ = from_tick - 1;
}

ZrvPredictionState::Outcome ZrvPredictionState::now() const {
  return {actor_.position(), actor_.velocity(), actor_.grounded(), life_id_};
}

void ZrvPredictionState::run(Step& step) {
  step.before = now();
  step_tick_ = step.command.tick;
  actor_.step(step.command, static_cast<int>(step.command.tick), true);
  // Repeated commands have the sequence of the first.
  outcomes_.try_emplace(step.command.sequence, now());
}

bool ZrvPredictionState::reconcile(const ActorState& state) {
  if (state.sequence < acknowledged_ || state.life_id < life_id_) return false;
  const bool stands = agrees(state);
  const Vec3 before = actor_.position();
  if (!stands) correct(state);
  acknowledge(state);
  if (!stands) {
    outcomes_.clear();
    for (Step& step : pending_) run(step);
  }
  ++(stands ? replays_skipped_ : replays_run_);
  corrections_.push_back(stands ? 0.0 : glm::distance(before, actor_.position()));
  if (corrections_.size() > MAX_CORRECTIONS) corrections_.pop_front();
  return true;
}

bool ZrvPredictionState::agrees(const ActorState& state) const {
  const auto predicted = outcomes_.find(state.sequence);
  if (predicted == outcomes_.end()) return false;
  const Outcome& outcome = predicted->second;
  return state.life_id == life_id_ && outcome.life == life_id_ && state.health > 0 &&
         state.grounded == outcome.grounded &&
         glm::distance(state.position, outcome.position) <= MATCH_EPSILON &&
         glm::distance(state.velocity, outcome.velocity) <= VELOCITY_EPSILON;
}

void ZrvPredictionState::correct(const ActorState& state) {
  actor_.place(state.position, state.velocity, state.grounded);
  step_tick_ = state.tick;
  if (life_id_ > 0 && state.life_id != life_id_) {
    pending_.clear();
    last_.reset();
  }
  life_id_ = actor_.life_id = state.life_id;
  actor_.crouched = state.crouch > 0;
  ZrvCover::read_wire(actor_, state.cv);
}

void ZrvPredictionState::acknowledge(const ActorState& state) {
  actor_.last_sequence = state.sequence;
  actor_.spawn_tick = state.spawn_tick;
  actor_.state_tick = state.tick;
  actor_.health = state.health;
  acknowledged_ = state.sequence;
  std::erase_if(pending_, [&](const Step& step) {
    const Command& command = step.command;
    return command.sequence < acknowledged_ || command.tick <= state.tick || command.tick < state.spawn_tick;
  });
  // The outcome of the last command that the server has run stays: the next snapshot may tell of the same
  // one.
  outcomes_.erase(outcomes_.begin(), outcomes_.lower_bound(acknowledged_));
}

}  // namespace zrv
