#include <gtest/gtest.h>

#include <algorithm>

#include "tests/sim/bots/bot_yard.h"

namespace zrv {
namespace {

TEST(BotObjectives, TakeMostZonesAndDefendThem) {
  BotYard yard(Mode::turf);
  for (int i = 0; i < 4; ++i) yard.add_bot(Team::red, {-30.0, 0, i * 4.0});
  ASSERT_TRUE(yard.until(
      900, [&] { return std::ranges::count(yard.match.zones, Team::red, &ZoneState::owner) == 2; }));
  yard.match.zones[2] = {.owner = Team::red, .capturing_team = Team::blue, .capture_ticks = 100};
  ZrvActor& thief = yard.add_player(Team::blue, {20, 0, 0});
  thief.health = thief.max_health = 1000;
  EXPECT_TRUE(yard.until(450, [&] {
    return std::ranges::any_of(yard.match.actors, [&](const auto& a) {
      return a->team == Team::red && glm::distance(a->position(), thief.position()) < 15.0;
    });
  }));
}

// Neither a fight nor trouble elsewhere calls him away.
TEST(BotObjectives, StayInAZoneUntilItIsTheirs) {
  for (const int id : {9, 10, 11, 12, 13, 14}) {
    BotYard yard(Mode::turf);
    yard.match.next_actor_id = id;
    ZrvActor& bot = yard.add_bot(Team::red, {-27, 0, 0});
    const auto inside = [&] { return yard.match.arena.map().zone_contains(bot.position(), 0); };
    ASSERT_TRUE(yard.until(90, inside)) << id;
    ZrvActor& enemy = yard.add_player(Team::blue, {-5, 0, 0});
    bot.health = enemy.health = 100000;
    yard.match.zones[2] = {.owner = Team::red, .capturing_team = Team::blue};
    EXPECT_FALSE(yard.until(149, [&] { return !inside(); })) << id;
  }
}

TEST(BotObjectives, EveryThirdBotMansGuns) {
  for (const int id : {9, 10}) {
    BotYard yard(Mode::turf);
    yard.match.next_actor_id = id;
    ZrvActor& bot = yard.add_bot(Team::red, {3, 0, -16});
    EXPECT_EQ(yard.until(300, [&] { return bot.mounted >= 0; }), id % 3 == 0) << id;
  }
}

TEST(BotObjectives, MatchesBeginWhereEverybodyAppeared) {
  for (const Mode mode : ZrvModes::IDS) {
    BotYard yard(mode);
    yard.match.phase = Phase::warmup;
    const ZrvActor& bot = yard.add_bot(Team::red, {-30, 0, 0});
    yard.add_player(Team::blue, {0, 0, 0});
    const auto moves = [&] { return flat_distance(bot.position(), {-30, 0, 0}) > 0.1; };
    EXPECT_FALSE(yard.until(140, moves)) << text(mode);
    EXPECT_TRUE(yard.until(60, moves)) << text(mode);
  }
}

TEST(BotObjectives, PickUpWhatIsWorthADetour) {
  BotYard yard(Mode::turf);
  yard.match.next_actor_id = 10;
  ZrvActor& bot = yard.add_bot(Team::red, {10, 0, -27});
  bot.armor = 0;
  EXPECT_TRUE(yard.until(300, [&] { return ZrvHeavy::carrying_belt(bot); }));
  EXPECT_TRUE(yard.until(300, [&] { return bot.armor >= 50; }));
}

// Whoever has come by a place goes on to his enemy, and doesn't turn back for it.
TEST(BotObjectives, VisitAPlaceOnce) {
  BotYard yard;
  yard.match.next_actor_id = 9;  // begins with a walk to the middle
  const ZrvActor& bot = yard.add_bot(Team::red, {-12, 0, 0});
  yard.add_player(Team::blue, {30, 0, 0});
  yard.wall({25, 2, 0}, {1, 4, 40});
  const auto from_middle = [&] { return glm::length(bot.position()); };
  ASSERT_TRUE(yard.until(120, [&] { return from_middle() < 4.5; }));
  EXPECT_TRUE(yard.until(150, [&] { return from_middle() > 8.0; }));
}

TEST(BotObjectives, HomiesStayWithTheirLeader) {
  BotYard yard;
  ZrvActor& leader = yard.add_player(Team::red, {0, 0, 5});
  ZrvActor* homie = yard.match.spawn_homie(leader, 0);
  ASSERT_NE(homie, nullptr);
  leader.place({10, 0, -10}, {}, true);
  EXPECT_TRUE(yard.until(600, [&] { return glm::distance(homie->position(), leader.position()) < 3.0; }));
}

}  // namespace
}  // namespace zrv
