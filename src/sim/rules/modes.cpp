#include "sim/rules/modes.h"

#include <algorithm>
#include <string>

#include "base/json.h"

namespace zrv::ZrvModes {

Mode normalize(std::string_view mode) {
  return from_text<Mode>(mode).value_or(Mode::turf);
}

Mode normalize(const Json& mode) {
  return mode.is_string() ? normalize(std::string_view(mode.get_ref<const std::string&>())) : Mode::turf;
}

int remaining_seconds(Mode mode, int active_ticks) {
  return std::max(0, duration_seconds(mode) - active_ticks / ZrvRules::HZ);
}

std::optional<EndDecision> team_end(Mode mode, int red, int blue, int ticks) {
  const bool limit = std::max(red, blue) >= score_limit(mode);
  if (!limit && ticks < duration_ticks(mode)) return std::nullopt;
  return EndDecision{.reason = limit ? EndReason::score_limit : EndReason::timeout,
                     .winner = leader(red, blue)};
}

std::optional<EndDecision> ffa_end(std::span<const ActorKills> kills, int ticks) {
  ActorKills best{0, 0};
  bool tie = false;
  for (const ActorKills& entry : kills) {
    if (entry.kills > best.kills) {
      best = entry;
      tie = false;
    } else if (entry.kills == best.kills && best.kills > 0) {
      tie = true;
    }
  }
  const bool limit = best.kills >= score_limit(Mode::ffa);
  if (!limit && ticks < duration_ticks(Mode::ffa)) return std::nullopt;
  return EndDecision{.reason = limit ? EndReason::score_limit : EndReason::timeout,
                     .winner_actor_id = tie ? 0 : best.actor_id};
}

TopScores ffa_scores(std::span<const ActorKills> kills) {
  TopScores top;
  for (const ActorKills& entry : kills) {
    if (entry.kills > top.first) {
      top = {entry.kills, top.first};
    } else {
      top.second = std::max(top.second, entry.kills);
    }
  }
  return top;
}

}  // namespace zrv::ZrvModes
