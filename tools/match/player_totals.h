// How an average player fared in practice matches, where he died, and which deaths left him no chance.
#pragma once

#include "tools/match/death_places.h"
#include "tools/match/options.h"

namespace zrv {

class PlayerTotals {
 public:
  // Plays a match on red against bots. The same options and number always give the same match.
  void play(const Content& content, const RunOptions& options, int number);

  // Leaves out the places: they belong to a single map.
  void add(const PlayerTotals& others);
  void report(std::string_view where) const;

  int matches = 0, won = 0;
  int kills = 0, deaths = 0;
  int helpless = 0;  // deaths that left him no chance
  int early = 0;     // deaths right after the start of a match
  DeathPlaces places;
};

}  // namespace zrv
