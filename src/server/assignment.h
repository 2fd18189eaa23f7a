// The match that the backend gives a pooled server.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/json_fwd.h"
#include "base/result.h"
#include "sim/rules/modes.h"

namespace zrv {

class ZrvContracts;

struct AssignedSeat {
  std::string player_id;
  Team team = Team::red;
  int actor_id = 0;
  std::string equipped_cosmetic_id;  // a nameplate tag, or empty
  bool removed = false;              // the player has left before the match began
};

struct Assignment {
  std::string match_id;
  bool bot_fill = false;
  Mode mode = Mode::turf;
  // Unset: the server's own choice. Empty: the default.
  std::optional<std::string> map;
  std::optional<std::string> bot_difficulty;
  std::vector<AssignedSeat> roster;
};

// Refused with "not_assigned" when the answer holds no match for this server and lease, and with
// "invalid_roster" when its seats can't be.
Result<Assignment> parse_assignment(const ZrvContracts& contracts, const Json& answer,
                                    const std::string& server_id, const std::string& lease_id);

}  // namespace zrv
