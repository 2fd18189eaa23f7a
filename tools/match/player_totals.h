// How an average player fared in practice matches, and which of his deaths left him no chance.
#pragma once

#include "tools/match/average_player.h"

namespace zrv {

class PlayerTotals {
 public:
  // Plays a whole match on red against bots. The same number always gives the same match.
  void play(const Content& content, std::string_view map, Mode mode, Difficulty difficulty, PlayerSkill skill,
            int number);

  void add(const PlayerTotals& others);
  void report(std::string_view where) const;

  int matches = 0, won = 0;
  int kills = 0, deaths = 0;
  int helpless = 0;  // deaths that left him no chance
};

}  // namespace zrv
