// How a match went, in words.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "sim/wire/result.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;
class ZrvTextCatalog;

struct MatchOutcome {
  std::string headline;
  std::string score;
  bool won = false;
};

// For the fighter with this id on this side; 0 and `none` stand for somebody who only watched. `place` is
// what the map calls its block.
MatchOutcome mode_outcome(const ZrvTextCatalog& texts, const MatchResult& result, std::string_view place,
                          int local_actor_id, Team local_team);

// Of a match that is just over; online its result comes later. `own` may be null.
MatchOutcome outcome_on_the_spot(const ZrvTextCatalog& texts, const ZrvMatch& match, const ZrvActor* own);

// "RED WINS"
std::string outcome_copy(const ZrvTextCatalog& texts, Team winner);

struct MatchLeader {
  std::string name;
  int kills = 0;
  int actor_id = 0;
};
// Everybody who has a seat, most kills first.
std::vector<MatchLeader> ffa_leaders(const ZrvMatch& match);

}  // namespace zrv
