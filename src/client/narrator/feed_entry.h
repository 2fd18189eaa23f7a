// One line of news: who dropped whom, or who called what.
#pragma once

#include <string>
#include <variant>

#include "sim/rules/call_ins.h"
#include "sim/rules/cause.h"
#include "sim/rules/constants.h"

namespace zrv {

struct FeedEntry {
  struct Kill {
    std::string killer;  // or what did it, without a team
    Team killer_team = Team::none;
    std::string victim;
    Team victim_team = Team::none;
    Cause cause = Cause::rifle;
    std::string tag;    // the killer's
    std::string taunt;  // and what he says
  };
  struct Call {
    CallIn call = CallIn::snitch;
    std::string caller;
    Team caller_team = Team::none;
  };
  std::variant<Kill, Call> what;
  bool local = false;  // the player of this device has a part in it
  bool fatal = false;  // his own death
};

}  // namespace zrv
