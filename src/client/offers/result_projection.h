// What may be shown to others of a match that the backend has confirmed: who won and how many played, no
// names.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/result.h"
#include "sim/rules/modes.h"

namespace zrv {

struct OnlineResult;

struct ResultProjection {
  Team winner = Team::none;
  Team local_team = Team::red;
  int red_score = 0;
  int blue_score = 0;
  int human_count = 0;
  int bot_count = 0;
  // What the match brought; nothing where only the profile tells.
  std::optional<std::int64_t> xp;
  std::optional<std::int64_t> credits;
  std::string nameplate_tag;  // of the player himself; empty: none
};

namespace ZrvConfirmedResultProjection {

// The player's own view of a result that makes sense from beginning to end. The codes tell what does not;
// "mode_without_teams" is a match that no card can tell of.
Result<ResultProjection> project(const OnlineResult& result, std::string_view player_id);

}  // namespace ZrvConfirmedResultProjection
}  // namespace zrv
