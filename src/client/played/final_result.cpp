#include "client/played/final_result.h"

#include "sim/match/match.h"

namespace zrv {

MatchResult final_result(const ZrvMatch& match) {
  if (match.result) return *match.result;
  MatchResult result{.winner = ZrvModes::leader(match.red_score, match.blue_score),
                     .red_score = match.red_score,
                     .blue_score = match.blue_score,
                     .mode = match.mode};
  if (match.mode == Mode::ffa)
    result.winner_actor_id =
        ZrvModes::ffa_end(match.core_kills(), ZrvModes::duration_ticks(match.mode))->winner_actor_id;
  return result;
}

}  // namespace zrv
