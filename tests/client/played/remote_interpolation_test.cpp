#include "client/played/remote_interpolation.h"

#include <gtest/gtest.h>

#include "sim/wire/snapshot.h"

namespace zrv {
namespace {

Snapshot at(int tick, std::vector<ActorState> actors = {}) {
  Snapshot snapshot;
  snapshot.tick = tick;
  snapshot.actors = std::move(actors);
  return snapshot;
}
ActorState somebody(const Vec3& position, double yaw = 0.0, int life = 1) {
  ActorState state{.actor_id = 2, .life_id = life};
  state.position = position;
  state.velocity = {3, 5, 0};
  state.yaw = yaw;
  state.health = 100;
  return state;
}
double ms(int tick) {
  return 1000.0 + tick * 100.0 / 3.0;
}

TEST(RemoteInterpolation, ShowsFightersBetweenTheirStates) {
  ZrvRemoteInterpolation others;
  EXPECT_TRUE(others.push(at(10, {somebody({0, 0, 0}, 3.0)}), ms(10)));
  EXPECT_TRUE(others.push(at(12, {somebody({2, 0, 0}, -3.0)}), ms(12)));
  const struct {
    const char* name;
    double tick;
    double max_extrapolation;
    Vec3 position;
  } cases[] = {{"before", 8, 0, {0, 0, 0}},
               {"between", 11, 0, {1, 0, 0}},
               {"after", 17, 0, {2, 0, 0}},
               {"runs on, but not up", 17, 3, {2.3, 0, 0}}};
  for (const auto& c : cases)
    EXPECT_LT(glm::distance(others.sample(2, c.tick, c.max_extrapolation)->position, c.position), 1e-9)
        << c.name;
  EXPECT_NEAR(std::abs(others.sample(2, 11)->yaw), PI, 1e-9) << "the short way round";
  EXPECT_FALSE(others.sample(3, 11));
}

TEST(RemoteInterpolation, ANewLifeStartsAnew) {
  ZrvRemoteInterpolation others;
  EXPECT_TRUE(others.push(at(10, {somebody({0, 0, 0}, 0, 2)}), ms(10)));
  EXPECT_FALSE(others.push(at(10, {somebody({0, 0, 0}, 0, 2)}), ms(10)));
  EXPECT_FALSE(others.push(at(12, {somebody({0, 0, 0}, 0, 1)}), ms(12)));
  EXPECT_TRUE(others.push(at(13, {somebody({30, 0, 0}, 0, 3)}), ms(13)));
  EXPECT_EQ(others.sample(2, 11)->position.x, 30.0) << "nobody glides to where he starts again";
  EXPECT_TRUE(others.push(at(14), ms(14)));
  EXPECT_FALSE(others.sample(2, 14)) << "he left";
}

TEST(RemoteInterpolation, ThePlayClockIsSteady) {
  ZrvRemoteInterpolation others;
  EXPECT_EQ(others.render_tick(), -1.0);
  int tick = 0;
  double shown = -100.0;
  // Every other snapshot is 30 ms late.
  for (int now = 1000; now < 6000; now += 16) {
    while (ms(tick) + (tick % 4 == 0 ? 30 : 0) <= now) EXPECT_TRUE(others.push(at(tick += 2), now));
    const double next = others.presentation_tick(now);
    if (now > 2000) {
      EXPECT_NEAR(next - shown, 0.48, 0.1) << now;
    }
    shown = next;
    EXPECT_LE(others.render_tick(), tick);
  }
  EXPECT_EQ(others.stats().interp_snaps, 0);
  EXPECT_GT(others.stats().interp_delay_ms, 85.0);

  for (int now = 6000; now < 6500; now += 16) others.presentation_tick(now);
  EXPECT_EQ(others.presentation_tick(6500), tick + 3.0) << "without news the others soon stand still";
  EXPECT_GT(others.stats().starved_frames, 0);
  EXPECT_TRUE(others.push(at(tick + 60), 8000));
  EXPECT_GT(others.presentation_tick(8000), tick + 50.0) << "over a stall it jumps";
  EXPECT_EQ(others.stats().interp_snaps, 1);
}

}  // namespace
}  // namespace zrv
