// A match that bots play among themselves, to look at.
#pragma once

#include "sim/match/match.h"

namespace zrv {

// Takes every seat and starts at once; with a player present the match would do both by itself.
inline void start_bot_match(ZrvMatch& match) {
  match.phase = Phase::active;
  for (const Team team : {Team::red, Team::blue})
    while (match.spawn("", team, true)) {
    }
}

}  // namespace zrv
