// Plays for a player who isn't there: the bots' mind in a fighter that the server takes for a human's.
#pragma once

#include "client/link/live_match.h"

namespace zrv {

class Autopilot {
 public:
  // What he does in the next tick. Sequences go on from match to match, as a player's do.
  Command next(LiveMatch& live);

 private:
  std::int64_t sequence_ = 0;
};

}  // namespace zrv
