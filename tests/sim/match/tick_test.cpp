/*
 * Follows a match through its phases: the warmup, a zone changing hands, and the end with its
 * result. The tests set scores, gates and rosters directly and let test.step apply the rules,
 * except for the last, which asks end_decision itself. Several step to one tick before a limit and
 * then once more, so the exact tick is part of what they check.
 */
#include <gtest/gtest.h>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

TEST(Tick, TheWarmupNeedsAPlayerAndAnOpenGate) {
  TestMatch test(Mode::tdm, false);
  // The actor added with true isn't the player the warmup waits for, so 200 ticks change nothing.
  test.add(Team::blue, {0, 0, 0}, true);
  test.step(200);
  EXPECT_EQ(test.match.phase, Phase::warmup);
  test.add(Team::red, {5, 0, 0});
  test.step(149);
  // One tick with the gate shut starts the count of 150 afresh; otherwise the next 149 would be
  // more than enough.
  test.match.warmup_ready = false;
  test.step();
  test.match.warmup_ready = true;
  test.step(149);
  EXPECT_EQ(test.match.phase, Phase::warmup);
  test.step();
  EXPECT_EQ(test.match.phase, Phase::active);
  EXPECT_EQ(test.match.active_ticks, 1);
}

TEST(Zones, ChangeHandsAndPayTheirTeam) {
  TestMatch test(Mode::turf);
  ZrvActor& red = test.add(Team::red, {0, 0, 0});
  test.step(149);
  EXPECT_EQ(test.match.zones[1].owner, Team::none);
  test.step();
  EXPECT_EQ(test.match.zones[1].owner, Team::red);
  EXPECT_EQ(red.captures, 1);
  EXPECT_EQ(red.rep, 150);
  EXPECT_EQ(test.match.red_score, 1);  // tick 150 is a paying one
  const auto captures = test.take<CaptureEvent>();
  ASSERT_EQ(captures.size(), 1u);
  EXPECT_EQ(captures[0].zone, 1);
  // An enemy in the zone makes it contested, but its owner is still paid once in these 30 ticks.
  test.add(Team::blue, {1, 0, 1});
  test.step(30);
  EXPECT_TRUE(test.match.zones[1].contested);
  EXPECT_EQ(test.match.red_score, 2);
}

TEST(End, TellsTheResultOnceAndStops) {
  TestMatch test(Mode::tdm);
  test.add(Team::red, {0, 0, 0}).player_id = "me";
  test.add(Team::blue, {9, 0, 0}, true).replacement_for = 3;
  test.match.departed_roster.push_back({.actor_id = 3, .player_id = "left", .abandoned = true});
  int told = 0;
  const Connection connection = test.match.finished.connect([&](const MatchResult&) { ++told; });
  test.match.red_score = 40;
  test.step(3);
  EXPECT_EQ(told, 1);
  // The match ends within the first step, and the other two neither move the tick nor tell the
  // result again.
  EXPECT_EQ(test.match.tick, 1);
  ASSERT_TRUE(test.match.result);
  EXPECT_EQ(test.match.result->winner, Team::red);
  EXPECT_EQ(test.match.result->reason, EndReason::score_limit);
  ASSERT_EQ(test.match.result->roster.size(), 2u);  // not the replacement
  // Those who left come first in the roster, then those still present.
  EXPECT_TRUE(test.match.result->roster[0].abandoned);
  EXPECT_TRUE(test.match.result->roster[1].statistics);
}

TEST(End, ARosterNeverOutgrowsEightSeats) {
  TestMatch test(Mode::tdm);
  test.add(Team::red, {0, 0, 0}).player_id = "stays";
  // Nine who left and one who stays make ten for eight seats. The visits last 0, 10, 20 seconds
  // and so on, so 0 and 10 drop out.
  for (int i = 0; i < 9; ++i)
    test.match.departed_roster.push_back({.actor_id = i + 10,
                                          .player_id = std::to_string(i),
                                          .participation_seconds = 10 * i,
                                          .abandoned = true});
  test.match.blue_score = 40;
  test.step();
  const auto& roster = test.match.result->roster;
  ASSERT_EQ(roster.size(), 8u);
  EXPECT_EQ(roster.front().participation_seconds, 20);  // the two shortest visits made room
  EXPECT_EQ(roster.back().player_id, "stays");
}

TEST(End, PracticeTurfRunsUntilTheClock) {
  TestMatch test(Mode::turf);
  test.match.practice_clock = true;
  test.match.red_score = 500;
  // A score of 500 doesn't end it, though 40 ended the matches above in another mode.
  EXPECT_FALSE(test.match.end_decision());
  test.match.active_ticks = 9000;
  EXPECT_EQ(test.match.end_decision()->reason, EndReason::timeout);
}

}  // namespace
}  // namespace zrv
