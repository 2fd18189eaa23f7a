// How a match ended, as the server reports it and practice shows it.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/json_fwd.h"
#include "sim/rules/brox_rewards.h"
#include "sim/rules/gear.h"
#include "sim/rules/modes.h"

namespace zrv {

struct RosterMember {
  // Only of those who were still there at the end.
  struct Statistics {
    int kills = 0;
    int deaths = 0;
    int captures = 0;
    ConsumableStock consumables_used;
    BroxStats brox_stats;
  };
  int actor_id = 0;
  Team team = Team::red;
  bool is_bot = false;
  std::string player_id;  // empty for a bot
  int participation_seconds = 0;
  bool abandoned = false;
  std::optional<Statistics> statistics;
};

struct MatchResult {
  EndReason reason = EndReason::timeout;
  Team winner = Team::none;
  int red_score = 0;
  int blue_score = 0;
  int duration_seconds = 0;
  std::vector<RosterMember> roster;
  Mode mode = Mode::turf;
  std::string map;
  int winner_actor_id = 0;  // 0: left out
};

Json result_record(const MatchResult& result);

}  // namespace zrv
