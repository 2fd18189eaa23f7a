#include "tools/headless_client/figures.h"

#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <sstream>

#include "base/files.h"
#include "base/json.h"
#include "client/link/prediction_state.h"
#include "sim/actor/actor.h"
#include "sim/wire/snapshot.h"

namespace zrv {

void PlayerFigures::count(const Snapshot& snapshot) {
  if (first_tick_ < 0) first_tick_ = snapshot.tick;
  ++snapshots;
  snapshots_sent = 1 + (snapshot.tick - first_tick_) * 2 / 3;
}

void PlayerFigures::count(const ZrvPredictionState& prediction, const ZrvActor& fighter) {
  const auto& distances = prediction.corrections();
  const int all = prediction.replays_run() + prediction.replays_skipped();
  if (all < reconciled_) reconciled_ = 0;  // after a reconnection
  const auto fresh = std::min(distances.size(), static_cast<std::size_t>(all - reconciled_));
  reconciled_ = all;
  if (!fighter.alive() || fighter.state_tick - fighter.spawn_tick < ZrvRules::HZ) return;
  for (std::size_t i = distances.size() - fresh; i < distances.size(); ++i) {
    if (distances[i] <= ZrvPredictionState::MATCH_EPSILON) continue;
    ++corrections;
    worst_correction_m = std::max(worst_correction_m, distances[i]);
  }
}

Json summary(const std::vector<const PlayerFigures*>& players) {
  PlayerFigures all;
  int confirmed = 0;
  int dropped = 0;
  Json losses = Json::array();
  Json failures = Json::array();
  for (const PlayerFigures* player : players) {
    confirmed += player->confirmed ? 1 : 0;
    dropped += !player->losses.empty() ? 1 : 0;
    for (const std::string& reason : player->losses) losses.push_back(reason);
    if (!player->failure.empty()) failures.push_back(player->failure);
    all.seconds += player->seconds;
    all.round_trip_ms += player->round_trip_ms;
    all.corrections += player->corrections;
    all.worst_correction_m = std::max(all.worst_correction_m, player->worst_correction_m);
    all.snapshots += player->snapshots;
    all.snapshots_sent += player->snapshots_sent;
    all.bytes_down += player->bytes_down;
    all.bytes_up += player->bytes_up;
  }
  const double count = static_cast<double>(std::max<std::size_t>(1, players.size()));
  const double seconds = std::max(1.0, all.seconds);
  const auto rounded = [](double value) { return std::round(value * 100.0) / 100.0; };
  return {{"clients", players.size()},
          {"confirmed", confirmed},
          {"dropped", dropped},
          {"corrections_per_minute", rounded(all.corrections * 60.0 / seconds)},
          {"worst_correction_m", rounded(all.worst_correction_m)},
          {"bytes_per_second_down", std::round(static_cast<double>(all.bytes_down) / seconds)},
          {"bytes_per_second_up", std::round(static_cast<double>(all.bytes_up) / seconds)},
          {"round_trip_ms", std::round(all.round_trip_ms / count)},
          {"snapshots_lost", std::max(0, all.snapshots_sent - all.snapshots)},
          {"seconds", std::round(all.seconds / count)},
          {"losses", std::move(losses)},
          {"failures", std::move(failures)}};
}

double processor_seconds(int process) {
  const std::string stat = read_file("/proc/" + std::to_string(process) + "/stat").value_or("");
  const std::size_t name_end = stat.rfind(')');
  if (name_end == std::string::npos) return 0.0;
  std::istringstream fields(stat.substr(name_end + 1));
  std::string skipped;
  for (int i = 3; i < 14; ++i) fields >> skipped;
  double user = 0.0;
  double system = 0.0;
  fields >> user >> system;
  return (user + system) / static_cast<double>(sysconf(_SC_CLK_TCK));
}

}  // namespace zrv
