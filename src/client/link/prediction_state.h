// Lets the player's own fighter move at once: runs each command as soon as it is sent, and puts him right
// when the server came to another result.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <vector>

#include "base/math.h"
#include "sim/rules/command.h"

namespace zrv {

class ZrvActor;
struct ActorState;

// For as long as the fighter is in the match.
class ZrvPredictionState {
 public:
  static constexpr std::size_t MAX_PENDING = 90;
  static constexpr double MATCH_EPSILON = 0.02;     // metres
  static constexpr double VELOCITY_EPSILON = 0.05;  // metres a second
  static constexpr std::size_t MAX_CORRECTIONS = 512;

  // `actor` is the fighter on the client's replica.
  explicit ZrvPredictionState(ZrvActor& actor) : actor_(actor) {}

  // Moves the fighter by a command as it was sent, and before that through the ticks that were left out since
  // the last one. False when it can't be one that the server will run.
  bool predict(const Command& command);
  // For a tick without a command: for a while the server lets him go on as he went. False when he stands.
  bool run_on();
  // Takes what the server says about the fighter. False when newer news are known.
  bool reconcile(const ActorState& state);

  // Where the step began that he has just made.
  const Vec3& came_from() const { return pending_.back().before.position; }

  // How far each reconciliation moved the fighter, in metres; 0 when the prediction stood.
  const std::deque<double>& corrections() const { return corrections_; }
  std::size_t pending() const { return pending_.size(); }
  int replays_skipped() const { return replays_skipped_; }
  int replays_run() const { return replays_run_; }

 private:
  struct Outcome {
    Vec3 position{0.0};
    Vec3 velocity{0.0};
    bool grounded = false;
    int life = 0;
  };

  struct Step {
    Command command;
    Outcome before;
  };

  Outcome now() const;
  void hold(std::int64_t until_tick);
  void take_back(std::int64_t from_tick);
  void run(Step& step);
  bool agrees(const ActorState& state) const;
  void acknowledge(const ActorState& state);
  void correct(const ActorState& state);

  ZrvActor& actor_;
  std::optional<Command> last_;               // of this life
  std::vector<Step> pending_;                 // sent or held, and not known to be applied
  std::map<std::int64_t, Outcome> outcomes_;  // by sequence
  std::int64_t step_tick_ = 0;                // of the last step
  std::int64_t acknowledged_ = -1;
  std::int64_t last_sequence_ = -1;
  int life_id_ = 0;  // 0 until the first reconciliation
  std::deque<double> corrections_;
  int replays_skipped_ = 0;
  int replays_run_ = 0;
};

}  // namespace zrv
