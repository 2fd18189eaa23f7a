#include "tools/match/death_places.h"

#include <gtest/gtest.h>

namespace zrv {
namespace {

TEST(DeathPlaces, AreWhereMostDieOrHaveNoChance) {
  DeathPlaces deaths;
  for (int i = 0; i < 6; ++i) deaths.add({0.5 * i, 0, 0}, false);
  for (int i = 0; i < 3; ++i) deaths.add({30, 0, 0.5 * i}, true);
  deaths.add({30, 10, 0}, false);  // on the floor above
  const std::vector<DeathPlaces::Place> worst = deaths.worst(2);
  ASSERT_EQ(worst.size(), 2u);
  EXPECT_NEAR(worst[0].at.x, 30.0, DeathPlaces::RADIUS);
  EXPECT_EQ(worst[0].deaths, 3);
  EXPECT_EQ(worst[0].helpless, 3);
  EXPECT_EQ(worst[1].deaths, 6);
  EXPECT_EQ(worst[1].helpless, 0);
  EXPECT_EQ(deaths.worst(9).size(), 3u);
  EXPECT_TRUE(DeathPlaces().worst(2).empty());
}

}  // namespace
}  // namespace zrv
