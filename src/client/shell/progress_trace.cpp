#include "client/shell/progress_trace.h"

#include <utility>

#include "base/log.h"
#include "client/played/played_match.h"
#include "sim/match/match.h"

namespace zrv {

ProgressTrace::ProgressTrace(const Services& services, const Watched& watched)
    : services_(services), watched_(watched) {
  if (services.features.debug) frames_ = services.loop.frame.connect([this](double) { frame(); });
}

void ProgressTrace::frame() {
  constexpr std::int64_t PAUSE_MS = 2000;
  const bool online = watched_.online && !watched_.online->screen().empty();
  if (!online && !watched_.stage.match() && !watched_.preparation.waits()) return;
  const std::int64_t now_ms = services_.clock.ms();
  if (now_ms < next_ms_ || lines_ >= MAX_LINES) return;
  next_ms_ = now_ms + PAUSE_MS;
  ++lines_;
  print();
}

void ProgressTrace::print() {
  const MainLoop& loop = services_.loop;
  const PlayedMatch* played = watched_.stage.match();
  Json line{{"zrv_stage", "client_progress"},
            {"screen", ""},
            {"reason", ""},
            {"phase", played ? text(played->match().phase) : ""},
            {"actors", played ? played->match().actors.size() : 0},
            {"frames", loop.frames() - std::exchange(last_frame_, loop.frames())},
            {"physics_steps", loop.ticks() - std::exchange(last_tick_, loop.ticks())},
            {"latest_tick", 0},
            {"snapshot_age_ms", -1},
            {"clock_age_ms", -1},
            {"preparing", watched_.preparation.waits()},
            {"transport", Json::object()}};
  if (watched_.online) line.update(watched_.online->progress());
  print_diagnostic(line);
}

}  // namespace zrv
