#include "tools/match/player_totals.h"

#include <gtest/gtest.h>

#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

PlayerTotals played(const RunOptions& options) {
  PlayerTotals totals;
  for (int i = 0; i < options.matches; ++i) totals.play(shipped_content(), options, i);
  return totals;
}

// Somebody who gets stuck, looks at walls or never misses would say nothing about bots and maps.
TEST(AveragePlayer, BeatsEasyBotsAndFallsToHardOnes) {
  RunOptions options{.mode = Mode::tdm, .matches = 3, .player = PlayerSkill::average};
  options.difficulty = Difficulty::easy;
  const PlayerTotals easy = played(options);
  options.difficulty = Difficulty::hard;
  const PlayerTotals hard = played(options);
  EXPECT_GT(easy.kills, easy.deaths);
  EXPECT_EQ(easy.won, 3);
  EXPECT_LT(hard.kills, hard.deaths);
  EXPECT_GT(hard.kills, 3);
  EXPECT_LT(hard.helpless, hard.deaths / 2);
}

// He gets the first start. Where others begin close to it, he is dead before he has seen anything.
TEST(AveragePlayer, OutlivesTheStartOnEveryMap) {
  constexpr int UNTIL = 9;  // seconds, five of them warm-up
  for (const std::string& map : shipped_content().maps.ids())
    for (const Mode mode : ZrvModes::IDS) {
      const PlayerTotals starts =
          played({.map = map, .mode = mode, .matches = 60, .player = PlayerSkill::average, .to = UNTIL});
      EXPECT_LE(starts.early, 2) << map << ' ' << text(mode);
    }
}

}  // namespace
}  // namespace zrv
