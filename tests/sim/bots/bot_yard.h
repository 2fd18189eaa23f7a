// The test yard with bots that think, and what tests ask about them.
#pragma once

#include "tests/sim/test_match.h"

namespace zrv {

class BotYard : public TestMatch {
 public:
  explicit BotYard(Mode mode = Mode::tdm, Difficulty difficulty = Difficulty::hard)
      : TestMatch(mode, true, BotMinds::shipped) {
    match.bots.set_difficulty(difficulty);
  }

  ZrvActor& add_bot(Team team, const Vec3& at) { return add(team, at, true); }
  // A player who stands still.
  ZrvActor& add_player(Team team, const Vec3& at) { return add(team, at, false); }
  const BotMemory& mind(const ZrvActor& bot) const { return *match.bots.memory(bot.actor_id); }

  // Steps until it holds; false when it doesn't within that many ticks.
  template <class Condition>
  bool until(int ticks, Condition&& holds) {
    for (int i = 0; i < ticks; ++i) {
      match.step();
      if (holds()) return true;
    }
    return false;
  }
};

}  // namespace zrv
