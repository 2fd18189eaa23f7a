// Tells developers every two seconds how far the player has come on his way through online play and matches,
// as a line of JSON. Debug builds only; in others it does nothing.
#pragma once

#include <cstdint>

#include "base/main_loop.h"
#include "client/shell/match_stage.h"
#include "client/shell/online_part.h"
#include "client/shell/preparation.h"

namespace zrv {

class ProgressTrace {
 public:
  static constexpr int MAX_LINES = 600;

  struct Watched {
    const MatchStage& stage;
    const Preparation& preparation;
    const OnlinePart* online;  // null where there is none
  };
  // All of it outlives the trace.
  ProgressTrace(const Services& services, const Watched& watched);

 private:
  void frame();
  void print();

  const Services services_;
  const Watched watched_;
  int lines_ = 0;
  std::int64_t next_ms_ = 0;
  std::int64_t last_frame_ = 0, last_tick_ = 0;
  Connection frames_;
};

}  // namespace zrv
