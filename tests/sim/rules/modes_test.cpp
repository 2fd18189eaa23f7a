/*
 * Checks the rules that decide a match: when it ends and who wins, how much time is shown, how a
 * zone changes hands and when a call-in is ready. Most rules are plain functions fed from tables,
 * with rows on both sides of a limit. Zones are the exception: their state goes through the rule
 * tick by tick, so those steps build on each other.
 */
#include "sim/rules/modes.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "sim/rules/call_ins.h"
#include "sim/rules/zones.h"

namespace zrv {

// For readable failures.
void PrintTo(const EndDecision& end, std::ostream* out) {
  *out << text(end.reason) << ' ' << text(end.winner) << ' ' << end.winner_actor_id;
}

namespace {

using namespace ZrvModes;

TEST(Modes, EndTeamMatchesByScoreOrTime) {
  // Turf ends at 200 points or 9000 ticks, tdm at 40 or 14400. The score is judged before the
  // clock: 200 to 200 at tick 9000 is a score_limit without a winner, not a timeout.
  const struct {
    Mode mode;
    int red, blue, ticks;
    std::optional<EndDecision> end;
  } cases[] = {
      {Mode::turf, 200, 150, 10, EndDecision{EndReason::score_limit, Team::red}},
      {Mode::turf, 199, 150, 8999, std::nullopt},
      {Mode::turf, 100, 150, 9000, EndDecision{EndReason::timeout, Team::blue}},
      {Mode::turf, 200, 200, 9000, EndDecision{EndReason::score_limit, Team::none}},
      {Mode::tdm, 12, 12, 14400, EndDecision{EndReason::timeout, Team::none}},
      {Mode::tdm, 39, 0, 14399, std::nullopt},
      {Mode::tdm, 0, 40, 1, EndDecision{EndReason::score_limit, Team::blue}},
  };
  for (const auto& row : cases)
    EXPECT_EQ(team_end(row.mode, row.red, row.blue, row.ticks), row.end) << row.red << ':' << row.blue;
}

TEST(Modes, NameTheBestFighterOfFreeForAll) {
  // Actor ids are places in the list, counted from 1, because size() is read before the push: {5,
  // 7, 7} gives actors 1, 2 and 3.
  const auto kills = [](std::initializer_list<int> counts) {
    std::vector<ActorKills> list;
    for (const int count : counts) list.push_back({static_cast<int>(list.size()) + 1, count});
    return list;
  };
  // Two fighters sharing the top leave winner 0, even when time is up; a fourth with 8 kills wins
  // as actor 4. At 20 kills the match ends early, at 19 it goes on.
  const struct {
    std::vector<ActorKills> kills;
    int ticks;
    std::optional<EndDecision> end;
  } cases[] = {
      {kills({5, 7, 7}), 14400, EndDecision{.winner_actor_id = 0}},
      {kills({5, 7, 7, 8}), 14400, EndDecision{.winner_actor_id = 4}},
      {kills({20, 3}), 100, EndDecision{.reason = EndReason::score_limit, .winner_actor_id = 1}},
      {kills({19, 3}), 100, std::nullopt},
      {kills({0, 0}), 14400, EndDecision{}},
  };
  for (const auto& row : cases) EXPECT_EQ(ffa_end(row.kills, row.ticks), row.end) << row.kills.size();

  // Both scores are checked in one number: 9 * 100 + 9 = 909. A shared top score is also the
  // second one.
  const TopScores top = ffa_scores(kills({6, 9, 9}));
  EXPECT_EQ(top.first * 100 + top.second, 909);
  EXPECT_EQ(ffa_scores(kills({4})).second, 0);
}

TEST(Modes, ShowTheTimeThatIsLeft) {
  // Seconds are rounded up, so 0 shows only when time is really over. Turf after 29 ticks has 8971
  // left, at 30 a second a little over 299, shown as 300.
  EXPECT_EQ(remaining_seconds(Mode::ffa, 14399), 1);
  EXPECT_EQ(remaining_seconds(Mode::ffa, 14400), 0);
  EXPECT_EQ(remaining_seconds(Mode::ffa, 20000), 0);
  EXPECT_EQ(remaining_seconds(Mode::turf, 29), 300);
}

TEST(Modes, AreTurfWhenNobodyKnowsThem) {
  for (const char* text : {R"("FFA")", "3", "null"})
    EXPECT_EQ(normalize(*parse_json(text)), Mode::turf) << text;
  EXPECT_EQ(normalize(std::string_view("tdm")), Mode::tdm);
}

TEST(ZoneRules, ChangeHandsAfterFiveSecondsAlone) {
  ZoneState zone = ZrvRules::zone();
  // Each call goes on from the zone the last one left, so the order of the checks below matters.
  const auto stand = [&](int red, int blue, int ticks) {
    for (int i = 0; i < ticks; ++i) zone = ZrvRules::capture(zone, red, blue);
    return zone;
  };
  EXPECT_EQ(stand(1, 0, 149), (ZoneState{Team::none, Team::red, 149, false}));
  EXPECT_EQ(stand(1, 2, 40), (ZoneState{Team::none, Team::red, 149, true})) << "contested: the count stands";
  // The 149 ticks from before the contest still count, so a single one more makes 150 and red owns
  // the zone.
  EXPECT_EQ(stand(2, 0, 1), (ZoneState{Team::red, Team::none, 0, false}));
  EXPECT_EQ(stand(0, 1, 100).capture_ticks, 100);
  EXPECT_EQ(stand(0, 0, 1), (ZoneState{Team::red, Team::none, 0, false})) << "left: the count is lost";
  EXPECT_EQ(stand(0, 3, 150).owner, Team::blue);
}

TEST(CallInRules, AreEarnedByStreaksAndComeOnceALife) {
  // The used number is a set of bits: 1 blocks snitch but not homies, and 7 still leaves hero
  // free. Both 16 and -1 refuse hero although the streak is long enough.
  const struct {
    int streak, used;
    CallIn kind;
    bool ready;
  } cases[] = {
      {3, 0, CallIn::snitch, true},  {2, 0, CallIn::snitch, false}, {3, 1, CallIn::snitch, false},
      {5, 1, CallIn::homies, true},  {9, 0, CallIn::hero, false},   {10, 7, CallIn::hero, true},
      {10, 16, CallIn::hero, false}, {10, 0, CallIn::none, false},  {10, -1, CallIn::hero, false},
  };
  for (const auto& row : cases)
    EXPECT_EQ(ZrvRules::call_in_ready(row.streak, row.used, row.kind), row.ready)
        << row.streak << text(row.kind);
}

}  // namespace
}  // namespace zrv
