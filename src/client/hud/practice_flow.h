// The five things that practice teaches, one after the other.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "base/names.h"
#include "sim/rules/modes.h"

namespace zrv {

enum class Checkpoint : std::uint8_t { move, look, fire, reload, objective };
constexpr std::array<std::string_view, 5> names_of(Checkpoint) {
  return {"move", "look", "fire", "reload", "objective"};
}
inline constexpr int CHECKPOINTS = 5;

struct PracticeState {
  bool active = false;
  Mode mode = Mode::turf;
  int done = 0;  // checkpoints

  bool complete() const { return active && done == CHECKPOINTS; }
  // May be asked only while there is one.
  Checkpoint next() const { return static_cast<Checkpoint>(done); }
  bool operator==(const PracticeState&) const = default;
};

class ZrvPracticeFlow {
 public:
  void begin(Mode mode) { state_ = {.active = true, .mode = mode}; }
  // True when it was the next one: what is done too early has to be done again.
  bool record(Checkpoint checkpoint);
  const PracticeState& state() const { return state_; }
  void skip() { state_.active = false; }
  // Ends it when all is done; false when something is left.
  bool finish();

 private:
  PracticeState state_;
};

}  // namespace zrv
