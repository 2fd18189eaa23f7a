// Tells developers every two seconds how a running game fares, as lines of JSON, and lets them turn parts of
// it (see performance_override.h). Debug builds only; in others it does nothing.
#pragma once

#include <cstdint>

#include "client/played/local_feel.h"
#include "client/shell/device_care.h"
#include "client/shell/match_stage.h"
#include "client/shell/online_part.h"
#include "engine/display.h"

namespace zrv {

class PerformanceLog {
 public:
  struct Watched {
    Display& display;
    const MatchStage& stage;
    DeviceCare& care;
    ZrvLocalFeel& feel;
    const OnlinePart* online;  // null where there is none
  };
  // All of it outlives the log.
  PerformanceLog(const Services& services, const Watched& watched);

 private:
  std::int64_t now_ms() const { return services_.clock.us() / 1000; }
  void frame();
  void apply_override();
  void print();
  Json figures() const;
  Json drawn() const;
  Json network();

  const Services services_;
  const Watched watched_;
  std::int64_t next_ms_ = 0;
  NodeRef<Stage> world_;  // the last one that was seen
  std::int64_t since_ms_ = 0;
  bool turned_ = false;  // by the override file
  Connection frames_;
};

}  // namespace zrv
