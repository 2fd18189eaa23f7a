#include "client/play/practice_match.h"

#include <gtest/gtest.h>

#include <set>

#include "sim/match/match.h"
#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

// Where the bots are after five seconds.
std::vector<Vec3> opening(int first_bot) {
  ManualClock clock;
  ZrvLocalFeel feel(clock);
  PracticeMatch played(shipped_content(), {.mode = Mode::turf}, feel, first_bot);
  while (played.world.active_ticks < 5 * ZrvRules::HZ) played.act({});
  std::vector<Vec3> places;
  for (const auto& actor : played.world.actors)
    if (actor->is_bot) places.push_back(actor->position());
  return places;
}

TEST(PracticeMatch, OpensAsItsBotsDo) {
  const auto one = opening(9), other = opening(10);
  EXPECT_EQ(one, opening(9));
  ASSERT_EQ(one.size(), other.size());
  int moved = 0;
  for (std::size_t i = 0; i < one.size(); ++i) moved += glm::distance(one[i], other[i]) > 1.0;
  EXPECT_GE(moved, 4);
}

TEST(PracticeMatch, SeldomHasTheBotsOfTheLast) {
  std::set<int> drawn;
  for (int i = 0; i < 100; ++i) drawn.insert(PracticeMatch::any_bot());
  EXPECT_GT(drawn.size(), 30u);
  EXPECT_GE(*drawn.begin(), 9) << "a player's seat";
  EXPECT_LE(*drawn.rbegin() + 6, 99) << "a companion's";
}

}  // namespace
}  // namespace zrv
