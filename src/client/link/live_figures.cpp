#include "client/link/live_figures.h"

#include <algorithm>
#include <cmath>

#include "client/link/live_match.h"

namespace zrv {
namespace {

double rounded(double value, double parts) {
  return std::round(value * parts) / parts;
}

void add_interpolation(Json& figures, const ZrvRemoteInterpolation::Stats& others) {
  figures["interp_delay_ms"] = rounded(others.interp_delay_ms, 10);
  figures["jitter_ms"] = rounded(others.jitter_ms, 10);
  figures["starved_frames"] = others.starved_frames;
  figures["presented_frames"] = others.presented_frames;
  figures["interp_snaps"] = others.interp_snaps;
}

void add_prediction(Json& figures, const ZrvPredictionState& prediction) {
  constexpr std::ptrdiff_t LAST = 60;
  const auto& all = prediction.corrections();
  if (all.empty()) return;
  const auto count = std::min(LAST, std::ssize(all));
  double sum = 0.0, most = 0.0;
  for (auto metres = all.end() - count; metres != all.end(); ++metres) {
    sum += *metres;
    most = std::max(most, *metres);
  }
  figures["correction_avg_m"] = rounded(sum / static_cast<double>(count), 1000);
  figures["correction_max_m"] = rounded(most, 1000);
  figures["pending"] = prediction.pending();
  figures["replays_skipped"] = prediction.replays_skipped();
  figures["replays_run"] = prediction.replays_run();
}

}  // namespace

Json connection_progress(const ZrvOnlineClient& client, std::int64_t now_ms) {
  const std::int64_t snapshot_ms = client.last_snapshot_ms();
  const ZrvClockSync& clock = client.clock();
  return {{"latest_tick", client.latest_tick()},
          {"snapshot_age_ms", snapshot_ms > 0 ? now_ms - snapshot_ms : -1},
          {"clock_age_ms", clock.ready ? now_ms - clock.received_ms : -1},
          {"transport", fault_record(client.network().diagnostic_snapshot())}};
}

Json live_figures(const LiveMatch& match, const ZrvOnlineClient& client, std::int64_t now_ms) {
  const std::int64_t snapshot_ms = client.last_snapshot_ms();
  Json figures{{"rtt_ms", rounded(match.rtt_ms(), 10)},
               {"snapshot_age_ms", snapshot_ms > 0 ? now_ms - snapshot_ms : -1}};
  add_interpolation(figures, match.interpolation().stats());
  if (match.prediction()) add_prediction(figures, *match.prediction());
  return figures;
}

}  // namespace zrv
