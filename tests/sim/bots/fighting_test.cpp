#include <gtest/gtest.h>

#include "tests/sim/bots/bot_yard.h"

namespace zrv {
namespace {

const BotSkill& skill(const BotYard& yard) {
  return yard.match.content.bots->skills[static_cast<std::size_t>(yard.match.bots.difficulty())];
}

TEST(BotFight, IsStartledFirst) {
  for (const Difficulty tier : {Difficulty::easy, Difficulty::normal, Difficulty::hard}) {
    BotYard yard(Mode::tdm, tier);
    ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 20});
    yard.add_player(Team::blue, {6, 0, 0});
    yard.step();
    ASSERT_TRUE(yard.mind(bot).visible);
    const Vec3 start = bot.position();
    while (yard.match.tick - yard.mind(bot).seen_tick < skill(yard).reaction_ticks - 1) yard.step();
    EXPECT_LT(flat_distance(bot.position(), start), 0.01) << text(tier);
    EXPECT_EQ(bot.shot_sequence, 0) << text(tier);
    EXPECT_LT(bot.yaw, -0.05) << text(tier) << " doesn't turn to the enemy";
    EXPECT_TRUE(yard.until(60, [&] { return bot.shot_sequence > 0; })) << text(tier);
  }
}

// Whoever comes from behind has earned the first burst.
TEST(BotFight, TurnsNoFasterThanAPerson) {
  for (const Difficulty tier : {Difficulty::easy, Difficulty::normal, Difficulty::hard}) {
    BotYard yard(Mode::tdm, tier);
    ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 0});
    ZrvActor& enemy = yard.add_player(Team::blue, {0, 0, 15});
    bot.health = bot.max_health = 1000;
    int ticks = 0;
    for (; ticks < 60 && bot.shot_sequence == 0; ++ticks) {
      Command fire = yard.command(enemy);
      fire.fire = true;
      yard.act(enemy, fire);
    }
    EXPECT_GT(ticks, 15) << text(tier);
    EXPECT_LT(ticks, 60) << text(tier);
  }
}

// One who ducks in the open is no smaller than his shadow: shots must go lower.
TEST(BotFight, KillsWhoeverStandsInTheOpen) {
  for (const bool crouched : {false, true}) {
    BotYard yard;
    yard.add_bot(Team::red, {0, 0, 20});
    ZrvActor& enemy = yard.add_player(Team::blue, {0, 0, 0});
    enemy.armor = 0;
    Command stay = yard.command(enemy);
    stay.crouch = crouched;
    for (int i = 0; i < 240 && enemy.alive(); ++i) {
      stay.tick = stay.view_tick = yard.match.tick + 1;
      yard.act(enemy, stay);
    }
    EXPECT_FALSE(enemy.alive()) << (crouched ? "crouched" : "standing");
  }
}

TEST(BotFight, HarderBotsNeedLessTime) {
  const auto time_to_kill = [](Difficulty tier) {
    int ticks = 0;
    for (int number = 0; number < 12; ++number) {
      BotYard yard(Mode::tdm, tier);
      yard.match.tick = 1000 * number;
      yard.add_bot(Team::red, {0, 0, 24});
      ZrvActor& enemy = yard.add_player(Team::blue, {0, 0, 0});
      enemy.armor = 0;
      yard.until(900, [&] { return !enemy.alive(); });
      ticks += yard.match.tick - 1000 * number;
    }
    return ticks;
  };
  const int easy = time_to_kill(Difficulty::easy), normal = time_to_kill(Difficulty::normal),
            hard = time_to_kill(Difficulty::hard);
  EXPECT_GT(easy, normal * 3 / 2);
  EXPECT_GT(normal, hard * 5 / 4);
}

TEST(BotFight, FightsFromCoverAndSharesIt) {
  BotYard yard;
  ZrvActor& one = yard.add_bot(Team::red, {2, 0, 33});
  ZrvActor& other = yard.add_bot(Team::red, {4, 0, 33});
  ZrvActor& enemy = yard.add_player(Team::blue, {5, 0, 8});
  enemy.health = enemy.max_health = 1000;
  yard.wall({0, 0.55, 29.3}, {3, 1.1, 0.6});
  yard.wall({10, 1.5, 29.3}, {1, 3, 0.6});
  bool hid = false, peeked = false;
  yard.until(600, [&] {
    for (const ZrvActor* bot : {&one, &other}) {
      hid |= bot->cover_id >= 0 && !bot->cover_peek;
      peeked |= bot->cover_peek;
      EXPECT_FALSE(bot->cover_id >= 0 && bot->cover_id == (bot == &one ? other : one).cover_id);
    }
    return !enemy.alive();
  });
  EXPECT_TRUE(hid && peeked);
}

// Those who can't heal would hide until somebody finds them.
TEST(BotFight, TheHurtRetreatHealAndComeBack) {
  for (const int medkits : {1, 0}) {
    BotYard yard;
    ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 30});
    ZrvActor& enemy = yard.add_player(Team::blue, {0, 0, 0});
    bot.medkits = medkits;
    yard.step(3);
    bot.health = 20;
    ASSERT_TRUE(yard.until(40, [&] { return yard.mind(bot).state == BotState::retreat; })) << medkits;
    enemy.place({0, 30, -70}, {}, true);
    EXPECT_TRUE(yard.until(400, [&] { return yard.mind(bot).state != BotState::retreat; })) << medkits;
    EXPECT_EQ(bot.health, medkits > 0 ? 70 : 20);
  }
}

TEST(BotFight, LeavesCoverThatBurns) {
  BotYard yard;
  ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 30.5});
  ZrvActor& enemy = yard.add_player(Team::blue, {0, 0, 5});
  enemy.health = enemy.max_health = 10000;
  ASSERT_TRUE(yard.until(200, [&] { return bot.cover_id == 0; }));
  yard.match.fire_sim.ignite({0, 0, 30}, enemy.actor_id, yard.match.side(enemy));
  yard.step(60);
  EXPECT_GT(glm::distance(bot.position(), Vec3(0, 0, 30)), ZrvFireSim::RADIUS);
  yard.step(200);
  EXPECT_GT(bot.health, 50);
}

TEST(BotFight, ThrowsGrenadesOverCoverButNotAtWalls) {
  for (const double height : {1.6, 6.0}) {
    int thrown = 0;
    for (int number = 0; number < 12; ++number) {
      BotYard yard;
      yard.match.tick = 500 * number;
      ZrvActor& bot = yard.add_bot(Team::red, {0, 0, -6});
      yard.add_player(Team::blue, {0, 0, -20});
      yard.step(3);
      // He was seen, and now something is in between.
      yard.wall({0, height / 2, -9.0}, {30, height, 0.5});
      yard.until(70, [&] { return bot.grenades < 2; });
      thrown += 2 - bot.grenades;
    }
    EXPECT_EQ(thrown > 3, height < 2.0) << thrown;
  }
}

TEST(BotFight, NobodySidestepsOffARoof) {
  BotYard yard;
  yard.wall({0, 1.5, 10}, {5, 3, 5});
  ZrvActor& bot = yard.add_bot(Team::red, {0, 3, 10});
  yard.add_player(Team::blue, {0, 0, -8}).health = 100000;
  EXPECT_FALSE(yard.until(900, [&] { return bot.position().y < 2.9; }));
  EXPECT_GT(bot.shot_sequence, 0);
}

}  // namespace
}  // namespace zrv
