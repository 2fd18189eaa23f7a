// The backend may try out whether offers are wanted at all, and leaves them away for some players. This asks
// it on which side the player of a match is, if he takes part.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "base/signal.h"
#include "base/task.h"

namespace zrv {

class Clock;
class Player;

class ZrvStudyOfferGate {
 public:
  static constexpr std::int64_t RETRY_MS = 30000;

  // Whether the player agrees to be measured.
  using Choice = std::function<bool()>;

  // All of it outlives this.
  ZrvStudyOfferGate(const Player& player, const Clock& clock, Choice choice)
      : player_(player), clock_(clock), choice_(std::move(choice)) {}

  // Why there is no offer; empty: there may be one. "study_pending", "study_permission" (needed to take
  // part), "study_control" (on the side without) or "study_unavailable".
  std::string_view reason() const { return reason_; }
  Signal<> changed;

  // Without it every offer passes, and nobody is asked.
  void set_active(bool active);
  bool active() const { return active_; }
  // A confirmed match is shown, or none any more.
  void set_result(const std::string& match_id);
  void reset() { set_result(""); }
  void set_suspended(bool suspended);
  // In every frame.
  void tick();
  // Asks again at once.
  void retry();

 private:
  void ask_anew();
  void say(std::string_view reason);
  Task<> refresh();
  Task<std::string_view> ask(int epoch);
  bool current(int epoch) const { return epoch == epoch_ && active_ && !suspended_ && !match_id_.empty(); }
  bool permitted() const;

  const Player& player_;
  const Clock& clock_;
  const Choice choice_;
  std::string_view reason_;
  bool active_ = false;
  bool suspended_ = false;
  std::string match_id_;
  std::string study_id_;    // empty: none runs
  bool known_ = false;      // whether one runs
  std::int64_t leave_ = 0;  // until when the backend may ask, in Unix seconds; 0: not at all
  std::int64_t next_ms_ = 0;
  bool last_choice_ = false;
  bool busy_ = false;
  int epoch_ = 0;  // an answer that finds another one is too late
  Tasks tasks_;
};

}  // namespace zrv
