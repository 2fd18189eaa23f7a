#include <gtest/gtest.h>

#include "tests/sim/bots/bot_yard.h"

namespace zrv {
namespace {

// The ways of the yard know nothing of it, like of a fire engine that has stopped in the street.
TEST(BotNavigation, GetsPastWhatIsNotOnTheMap) {
  for (const Vec3 size : {Vec3{2, 2.5, 4.8}, Vec3{4.8, 2.5, 2}, Vec3{8, 2.5, 1}}) {
    BotYard yard(Mode::turf);
    ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 25});
    yard.match.zones[0].owner = yard.match.zones[2].owner = Team::red;  // only the middle one is worth a walk
    yard.match.arena.world().add(
        {.shape = box_shape(size), .centre = {0, 1.3, 13}, .layers = ENVIRONMENT_LAYER, .fixed = false});
    EXPECT_TRUE(yard.until(450, [&] { return glm::length(bot.position()) < 4.0; })) << size.x << " wide";
  }
}

TEST(BotNavigation, GoesRoundFlames) {
  BotYard yard(Mode::turf);
  ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 20});
  yard.match.zones[0].owner = yard.match.zones[2].owner = Team::red;
  yard.match.fire_sim.ignite({0, 0, 12}, 0, yard.match.side(yard.add_player(Team::blue, {0, 30, -70})));
  const int whole = bot.health + bot.armor;
  EXPECT_TRUE(yard.until(290, [&] { return glm::length(bot.position()) < 4.0; }));
  EXPECT_EQ(bot.health + bot.armor, whole);
}

TEST(BotNavigation, PlansOverTheGraphAndCutsItsCorners) {
  BotYard yard;
  ZrvActor& bot = yard.add_bot(Team::red, {0, 0, 12});
  yard.wall({5, 2, 6}, {7, 4, 1});
  const auto route = yard.match.bots.plan_route({0, 0, 12}, {10, 0, 2});
  ASSERT_EQ(route.size(), 3u);
  EXPECT_EQ(route.front(), Vec3(0, 0, 10));
  EXPECT_EQ(route.back(), Vec3(10, 0, 2));
  // A goal far from the graph is only reached through its own node.
  EXPECT_NE(yard.match.bots.plan_route(bot.position(), {30, 0, 0}).back(), Vec3(30, 0, 0));
  EXPECT_EQ(yard.match.bots.plan_route(bot.position(), {30, 0, 0}, -1, 1).back(), Vec3(30, 0, 0));
  // Walled in.
  for (const double side : {-1.0, 1.0}) {
    yard.wall({side, 2, 12}, {0.2, 4, 2.2});
    yard.wall({0, 2, 12 + side}, {2.2, 4, 0.2});
  }
  EXPECT_TRUE(yard.match.bots.plan_route({0, 0, 12}, {10, 0, 2}).empty());
}

TEST(BotNavigation, SeesABarrelInTheWay) {
  BotYard yard;
  Body barrel;
  barrel.shape = cylinder_shape(0.38, 1.0);
  barrel.centre = {0.5, 0.5, 8};
  barrel.layers = ENVIRONMENT_LAYER;
  yard.match.arena.world().add(barrel);
  EXPECT_FALSE(yard.match.bots.straight_way({0, 0, 12}, {0, 0, 2}));
  EXPECT_TRUE(yard.match.bots.straight_way({-0.5, 0, 12}, {-0.5, 0, 2}));
}

TEST(BotNavigation, LeadsUpRampsButNotUpTheirSides) {
  BotYard yard;
  yard.wall({0, 1, -3}, {4, 2, 6});
  yard.match.arena.world().add(ramp({0, 0, 4}, {0, 2, 0}, 2.0, 0.2));
  const Vec3 deck{0, 2, -3}, low{0, 0.5, 3}, high{0, 1, 2}, street{0, 0, 6};
  const struct {
    Vec3 from, to;
    bool leads;
  } ways[] = {{street, deck, true},
              {deck, street, true},
              {low, deck, true},
              {low, low, true},  // as from a point of a way
              {{2.5, 0, 3}, low, false},
              {{2, 0, 4.6}, high, false},
              {high, {2.5, 0, 2}, false},
              {low, {2.5, 0, 3}, true},                // down the side goes well
              {{1.1, 0, 4.6}, {0, 1.75, 0.5}, false},  // its side would hold him by the shoulder
              {{2.5, 0, 3.5}, {-2.5, 0, 3.5}, false}};
  for (const auto& way : ways)
    EXPECT_EQ(yard.match.bots.straight_way(way.from, way.to), way.leads)
        << way.from.x << ' ' << way.from.z << " to " << way.to.x << ' ' << way.to.z;
}

}  // namespace
}  // namespace zrv
