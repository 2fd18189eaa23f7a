#include "client/hud/radar.h"

#include <gtest/gtest.h>

#include "client/menu/colors.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

struct RadarTest : testing::Test {
  // A radar of 34 units shows a metre as one.
  Radar radar(double yaw = 0.0) const {
    return make_radar(play.match, player, {34.0f, player.position(), yaw}, fired, 10'000);
  }

  TestMatch play;
  ZrvActor& player = play.add(Team::red, {0, 0, 0});
  RecentFire fired;
};

void expect_near(const Vec2f& at, const Vec2f& expected, const char* what) {
  EXPECT_NEAR(at.x, expected.x, 0.01f) << what;
  EXPECT_NEAR(at.y, expected.y, 0.01f) << what;
}

TEST_F(RadarTest, TurnsWithTheView) {
  play.add(Team::red, {-10, 0, 0});
  expect_near(radar().fighters.at(0).at, {-10, 0}, "on the left");
  expect_near(radar(PI / 2).fighters.at(0).at, {0, -10}, "ahead");
}

TEST_F(RadarTest, ZonesOutOfReachLieAtTheRim) {
  player.place({20, 0, 0});  // on zone C, 20 metres from B and 40 from A
  const Radar seen = radar();
  expect_near(seen.zones[0].at, {-26, 0}, "A");
  expect_near(seen.zones[1].at, {-20, 0}, "B");
}

TEST_F(RadarTest, ShowsFriendsAndEnemiesThatGaveThemselvesAway) {
  struct Row {
    const char* name;
    Team team;
    double distance;
    int fired_ms_ago;  // 0: not at all
    bool revealed;
    float expected;  // how far from the middle; 0: not shown
  };
  const Row rows[] = {
      {"friend", Team::red, 12, 0, false, 12},
      {"friend too far", Team::red, 40, 0, false, 0},
      {"enemy", Team::blue, 12, 0, false, 0},
      {"enemy who fires", Team::blue, 12, 2199, false, 12},
      {"enemy who fired", Team::blue, 12, 2200, false, 0},
      {"enemy who fires too far", Team::blue, 40, 100, false, 0},
      {"enemy told on", Team::blue, 12, 0, true, 12},
      {"enemy told on too far", Team::blue, 38, 0, true, 29},
  };
  ZrvActor& other = play.add(Team::blue, {0, 0, 0});
  for (const Row& row : rows) {
    other.team = row.team;
    other.place({0, 0, -row.distance});
    fired.clear();
    if (row.fired_ms_ago > 0) fired[other.actor_id] = 10'000 - row.fired_ms_ago;
    play.match.snitch_until.clear();
    if (row.revealed) play.match.snitch_until = {{play.match.side(player), play.match.tick + 10}};
    const Radar seen = radar();
    ASSERT_EQ(seen.fighters.size(), row.expected > 0.0f ? 1u : 0u) << row.name;
    if (row.expected > 0.0f) expect_near(seen.fighters[0].at, {0, -row.expected}, row.name);
  }
}

TEST_F(RadarTest, InFreeForAllEnemiesHaveNoTeamColor) {
  ZrvActor& other = play.add(Team::red, {0, 0, -5});
  play.match.set_mode(Mode::ffa);
  fired[other.actor_id] = 10'000;
  EXPECT_EQ(radar().fighters.at(0).color, Color::hex(0xff6a3a));
  other.homie_owner = player.actor_id;
  EXPECT_EQ(radar().fighters.at(0).color, Color::hex(0x7dff7a));
}

}  // namespace
}  // namespace zrv
