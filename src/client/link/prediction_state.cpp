#include "client/link/prediction_state.h"

#include <algorithm>

#include "sim/actor/actor.h"
#include "sim/actor/cover.h"
#include "sim/wire/snapshot.h"

namespace zrv {

bool ZrvPredictionState::predict(const Command& command) {
  if (!actor_.alive() || pending_.size() >= MAX_PENDING) return false;
  if (!ZrvRules::valid_command(command, command.tick, last_sequence_)) return false;
  hold(command.tick);
  pending_.push_back(command);
  last_ = command;
  last_sequence_ = command.sequence;
  run(command);
  constexpr std::size_t SLACK = 8;
  if (outcomes_.size() > MAX_PENDING + SLACK)
    outcomes_.erase(outcomes_.begin(),
                    outcomes_.lower_bound(last_sequence_ - static_cast<std::int64_t>(MAX_PENDING)));
  return true;
}

// As the server does it in ticks for which it gets no command.
void ZrvPredictionState::hold(std::int64_t until_tick) {
  if (!last_) return;
  const std::int64_t end = std::min(until_tick, last_->tick + 1 + ZrvRules::HOLD_TICKS);
  for (std::int64_t tick = last_->tick + 1; tick < end; ++tick) {
    pending_.push_back(ZrvRules::held(*last_, tick));
    run(pending_.back());
  }
}

void ZrvPredictionState::run(const Command& command) {
  actor_.step(command, static_cast<int>(command.tick), true);
  // Held ones have the sequence of the first.
  outcomes_.try_emplace(command.sequence,
                        Outcome{actor_.position(), actor_.velocity(), actor_.grounded(), life_id_});
}

bool ZrvPredictionState::reconcile(const ActorState& state) {
  if (state.sequence < acknowledged_ || state.life_id < life_id_) return false;
  const bool stands = agrees(state);
  const Vec3 before = actor_.position();
  if (!stands) correct(state);
  acknowledge(state);
  if (!stands) {
    outcomes_.clear();
    for (const Command& command : pending_) run(command);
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
  if (life_id_ > 0 && state.life_id != life_id_) {
    pending_.clear();
    last_.reset();
  }
  life_id_ = actor_.life_id = state.life_id;
  actor_.crouched = state.crouch > 0;
  ZrvCover::read_wire(actor_, state.cv);
}

void ZrvPredictionState::acknowledge(const ActorState& state) {
  actor_.spawn_tick = state.spawn_tick;
  actor_.state_tick = state.tick;
  actor_.health = state.health;
  acknowledged_ = state.sequence;
  std::erase_if(pending_, [&](const Command& command) {
    return command.sequence < acknowledged_ || command.tick <= state.tick || command.tick < state.spawn_tick;
  });
  // That of the last one stays: the next snapshot may tell the same.
  outcomes_.erase(outcomes_.begin(), outcomes_.lower_bound(acknowledged_));
}

}  // namespace zrv
