#include <gtest/gtest.h>

#include "tests/sim/bots/bot_yard.h"

namespace zrv {
namespace {

TEST(BotSense, NoticesWhatAPlayerWould) {
  const struct {
    const char* name;
    Vec3 enemy;  // the bot stands in the middle and looks along -z
    bool shoots;
    bool wall;
    bool noticed;
  } cases[] = {
      {"ahead", {0, 0, -30}, false, false, true},
      {"behind", {0, 0, 20}, false, false, false},
      {"behind, with a gun that was heard", {0, 0, 20}, true, false, true},
      {"behind, at his heels", {0, 0, 5}, false, false, true},
      {"behind a wall", {0, 0, -30}, false, true, false},
      {"too far away", {0, 0, -46}, false, false, false},
  };
  for (const auto& test : cases) {
    BotYard yard;
    ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 0});
    ZrvActor& enemy = yard.add_player(Team::blue, test.enemy);
    if (test.shoots) enemy.next_shot_tick = 3;
    if (test.wall) yard.wall({0, 2, -10}, {20, 4, 1});
    yard.step();
    EXPECT_EQ(yard.mind(bot).visible, test.noticed) << test.name;
  }
}

// A player may run about in the warm-up without finding all guns on him when it ends.
TEST(BotSense, AimsAtNobodyBeforeTheStart) {
  BotYard yard;
  yard.match.phase = Phase::warmup;
  ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 0});
  yard.add_player(Team::blue, {0, 0, -20});
  EXPECT_FALSE(yard.until(149, [&] { return yard.mind(bot).position.has_value(); }));
  EXPECT_TRUE(yard.until(3, [&] { return yard.mind(bot).visible; }));
  const int start = yard.match.tick;
  EXPECT_TRUE(yard.until(60, [&] { return bot.shot_sequence > 0; }));
  EXPECT_GE(yard.match.tick - start, yard.match.content.bots->skills[2].reaction_ticks);
}

TEST(BotSense, ForgetsWhoStaysAway) {
  BotYard yard;
  ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 0});
  ZrvActor& enemy = yard.add_player(Team::blue, {0, 0, -20});
  yard.step();
  ASSERT_TRUE(yard.mind(bot).position);
  const int seen = yard.mind(bot).last_seen;
  enemy.place({0, 30, -70}, {}, true);
  EXPECT_TRUE(yard.until(100, [&] { return !yard.mind(bot).position; }));
  EXPECT_EQ(yard.match.tick - seen, BotTuning::memory_ticks + 1);
}

// Or they would shell corpses for two seconds.
TEST(BotSense, TheDeadAreNoThreat) {
  BotYard yard;
  ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 0});
  ZrvActor& enemy = yard.add_player(Team::blue, {0, 0, -20});
  yard.step();
  yard.match.apply_damage(enemy, 200, &bot, Cause::rifle);
  yard.step();
  EXPECT_FALSE(yard.mind(bot).position);
  EXPECT_NE(yard.mind(bot).state, BotState::engage);
}

}  // namespace
}  // namespace zrv
