// Lets everything that the server confirms of a match through once, however often it arrives.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <unordered_set>

#include "sim/wire/events.h"

namespace zrv {

class ZrvCombatFeedback {
 public:
  static constexpr std::size_t MAX_SHOTS = 24000;  // of one match; later ones are not shown

  // The player is connected to this match. Only another one than before begins anew.
  void reset(std::string_view match_id);
  // True for what is new.
  bool present(const ConfirmedEvent& event);

 private:
  std::string match_id_;
  std::unordered_set<std::string> seen_;
  std::size_t shots_ = 0;
};

}  // namespace zrv
