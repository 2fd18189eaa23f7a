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

}  // namespace
}  // namespace zrv
