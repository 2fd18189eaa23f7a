#include "tools/match/player_totals.h"

#include <gtest/gtest.h>

#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

PlayerTotals played(Difficulty difficulty) {
  PlayerTotals totals;
  for (int i = 0; i < 3; ++i)
    totals.play(shipped_content(), "block", Mode::tdm, difficulty, PlayerSkill::average, i);
  return totals;
}

// Somebody who gets stuck, looks at walls or never misses would say nothing about bots and maps.
TEST(AveragePlayer, BeatsEasyBotsAndFallsToHardOnes) {
  const PlayerTotals easy = played(Difficulty::easy), hard = played(Difficulty::hard);
  EXPECT_GT(easy.kills, easy.deaths);
  EXPECT_EQ(easy.won, 3);
  EXPECT_LT(hard.kills, hard.deaths);
  EXPECT_GT(hard.kills, 3);
  EXPECT_LT(hard.helpless, hard.deaths / 2);
}

}  // namespace
}  // namespace zrv
