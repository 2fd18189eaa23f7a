// Which deaths leave a player no chance: those by enemies whom he could not know of in time.
#pragma once

#include <map>

#include "sim/match/match.h"
#include "tools/match/average_player.h"

namespace zrv {

class Surprises {
 public:
  Surprises(const ZrvMatch& match, AveragePlayer& player, const ZrvActor& own)
      : match_(match), player_(player), own_(own) {}

  // Looks who is a threat. Call it after each step of the match.
  void look();
  void hear(const ShotEvent& shot);
  // Whether the death came, and half a life with it, before he could answer.
  bool end_life(const KillEvent& kill);

 private:
  // An enemy whom he has seen or heard.
  struct Threat {
    int since = -1000;
    int last = -1000;
    double aside = 0.0;  // radians from where he looked then
  };

  void warn_of(const ZrvActor& enemy);
  bool can_answer(const ZrvActor& enemy) const;
  void hurt(const ZrvActor& enemy, int damage);

  const ZrvMatch& match_;
  AveragePlayer& player_;
  const ZrvActor& own_;
  std::map<int, Threat> threats_;  // by actor id
  int left_ = 0;                   // health and armour
  int hurt_tick_ = -1000;
  int surprise_ = 0;  // what he lost in this fight before he could answer
};

}  // namespace zrv
