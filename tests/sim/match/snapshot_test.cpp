/*
 * Checks when a snapshot carries the players' names, which are left empty at other times. The
 * third actor is told at tick 39 and then every sixty ticks.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "tests/sim/test_match.h"

namespace zrv {
namespace {

class Names : public testing::Test {
 protected:
  void SetUp() override {
    for (int i = 0; i < 4; ++i) test.add(Team::red, {3.0 * i, 0, 0});
  }
  static bool told(const ActorState& actor) { return !actor.name.empty(); }

  TestMatch test;
};

TEST_F(Names, ComeEverySixtyTicks) {
  std::vector<int> ticks;
  while (test.match.tick < 170) {
    if (told(test.match.snapshot().actors[2])) ticks.push_back(test.match.tick);
    test.step();
  }
  EXPECT_EQ(ticks, (std::vector{39, 99, 159}));
}

// Also in the first seconds, when nobody's own tick has come yet.
TEST_F(Names, ComeAtOnceForANewPlayer) {
  // At tick 5 a snapshot asked for with 0 has no names, while -1 brings them all.
  test.step(5);
  EXPECT_TRUE(std::ranges::none_of(test.match.snapshot(0).actors, told));
  EXPECT_TRUE(std::ranges::all_of(test.match.snapshot(-1).actors, told));
}

}  // namespace
}  // namespace zrv
