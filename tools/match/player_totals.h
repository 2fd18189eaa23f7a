// How an average player fared in practice matches, and which of his deaths left him no chance.
#pragma once

#include <array>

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
  // Without a chance is who falls to one whom he had not met while nobody else was before him, who is shot
  // from behind or out of his sight and falls at once, and who has just come back.
  int sudden = 0, behind = 0, unseen = 0, fresh = 0;
  int helpless = 0;  // any of them

 private:
  // Shots that follow each other, before a death.
  struct Attack {
    int first_tick = -1000;
    int last_tick = -1000;
    bool from_behind = false;
    bool unseen = false;
    bool unmet = true;
    bool busy = false;
  };

  void note_shot(const ZrvMatch& match, const AveragePlayer& player, const ZrvActor& own,
                 const ZrvActor& shooter);
  void note_death(const ZrvActor& own, const KillEvent& kill, int tick);

  Attack attack_;
};

}  // namespace zrv
