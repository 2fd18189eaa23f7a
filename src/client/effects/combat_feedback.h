// Lets every confirmed shot of a match through once, however often it arrives.
#pragma once

#include <string>
#include <unordered_set>

#include "base/signal.h"
#include "sim/wire/events.h"

namespace zrv {

class ZrvCombatFeedback {
 public:
  static constexpr std::size_t MAX_SHOTS = 24000;  // of one match; later ones are not shown
  static constexpr std::size_t MAX_ID = 128;

  Signal<ConfirmedEvent> cue;

  // A match begins. With an empty id the first shot tells which.
  void reset(std::string match_id);
  // False for what is no shot of this match, or was seen before.
  bool present(const ConfirmedEvent& event);

 private:
  std::unordered_set<std::string> seen_;
  std::string match_id_;
};

}  // namespace zrv
