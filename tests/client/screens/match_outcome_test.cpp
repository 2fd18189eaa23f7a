#include "client/screens/match_outcome.h"

#include <gtest/gtest.h>

#include "engine/text/text_catalog.h"

namespace zrv {
namespace {

constexpr int ME = 3;

TEST(MatchOutcome, TellsWhoWonAndHow) {
  const struct {
    Mode mode;
    Team winner;
    int winner_actor_id;
    int red, blue;
    const char* place;
    const char* headline;
    const char* score;
    bool won;
  } ends[] = {
      {Mode::turf, Team::red, 0, 200, 90, "THE BLOCK", "BLOCK SECURED", "RED WINS · RED 200 / BLUE 90", true},
      {Mode::turf, Team::red, 0, 200, 90, "THE DOCKS", "THE DOCKS SECURED", "RED WINS · RED 200 / BLUE 90",
       true},
      {Mode::turf, Team::blue, 0, 1, 2, "THE BLOCK", "YOU GOT RAN OFF THE BLOCK",
       "BLUE WINS · RED 1 / BLUE 2", false},
      {Mode::turf, Team::none, 0, 5, 5, "THE BLOCK", "DRAW", "DRAW · RED 5 / BLUE 5", false},
      {Mode::tdm, Team::red, 0, 40, 31, "THE BLOCK", "YOUR CREW BODIED THEM",
       "RED WINS · RED 40 kills / BLUE 31 kills", true},
      {Mode::ffa, Team::none, 0, 12, 12, "", "DRAW · NOBODY RAN IT", "Top 12 kills · Runner-up 12", false},
      {Mode::ffa, Team::none, ME, 12, 9, "", "YOU RAN THE WHOLE BLOCK", "Top 12 kills · Runner-up 9", true},
      {Mode::ffa, Team::none, ME + 1, 12, 9, "", "SOMEBODY ELSE RAN IT", "Top 12 kills · Runner-up 9", false},
  };
  for (const auto& end : ends) {
    const MatchResult result{.winner = end.winner,
                             .red_score = end.red,
                             .blue_score = end.blue,
                             .mode = end.mode,
                             .winner_actor_id = end.winner_actor_id};
    const MatchOutcome outcome = mode_outcome({}, result, end.place, ME, Team::red);
    EXPECT_EQ(outcome.headline, end.headline);
    EXPECT_EQ(outcome.score, end.score);
    EXPECT_EQ(outcome.won, end.won) << end.headline;
  }
}

TEST(MatchOutcome, NobodyWinsWhoOnlyWatched) {
  const MatchResult team{.winner = Team::red, .mode = Mode::turf};
  EXPECT_FALSE(mode_outcome({}, team, "THE BLOCK", 0, Team::none).won);
  const MatchResult alone{.mode = Mode::ffa};
  EXPECT_FALSE(mode_outcome({}, alone, "", 0, Team::none).won);
}

}  // namespace
}  // namespace zrv
