// What is asked for once and told several times: a command may get lost on its way to the server.
#pragma once

#include <utility>

#include "sim/rules/command.h"

namespace zrv {

class CommandRequests {
 public:
  static constexpr int COMMANDS = 4;  // in a row that carry a request

  void call(CallIn kind) {
    call_ = kind;
    calls_left_ = COMMANDS;
  }
  void throw_grenade() { grenades_left_ = COMMANDS; }
  void use_medkit() { medkits_left_ = COMMANDS; }
  bool throwing() const { return grenades_left_ > 0; }

  void add_to(Command& command) {
    if (take(calls_left_)) command.call_in = call_;
    if (take(grenades_left_)) command.grenade = true;
    if (take(medkits_left_)) command.medkit = true;
  }

 private:
  static bool take(int& left) { return left > 0 && left-- > 0; }

  CallIn call_ = CallIn::none;
  int calls_left_ = 0;
  int grenades_left_ = 0;
  int medkits_left_ = 0;
};

// One button for two calls: a tap is one, a hold of half a second the other.
class TapOrHold {
 public:
  static constexpr int HOLD_TICKS = 15;
  enum class Meant { nothing, tap, hold };

  Meant next(bool down, int tick) {
    if (!down) return std::exchange(since_, NOT_DOWN) >= 0 ? Meant::tap : Meant::nothing;
    if (since_ == NOT_DOWN) since_ = tick;
    if (since_ == DONE || tick - since_ < HOLD_TICKS) return Meant::nothing;
    since_ = DONE;
    return Meant::hold;
  }

 private:
  static constexpr int NOT_DOWN = -1, DONE = -2;
  int since_ = NOT_DOWN;
};

}  // namespace zrv
