#include "client/link/whereabouts.h"

#include <utility>

#include "base/random.h"
#include "client/link/live_match.h"
#include "client/link/local_feel.h"
#include "tests/client/link/scripted_server.h"
#include "tests/sim/test_match.h"

namespace zrv {
namespace {

// Runs in a circle of two metres.
Command circle(int tick, std::int64_t sequence, const ZrvActor& fighter) {
  Command command = ZrvRules::command(tick, sequence);
  command.yaw = wrap_angle(fighter.yaw + 0.08);
  command.move_y = -1.0;
  return command;
}

// How evenly somebody moves on the screen who runs without a break.
class Runner {
 public:
  void see(const Vec3& feet, double seconds) {
    const double share = glm::distance(std::exchange(feet_, feet), feet) / (ZrvRules::WALK * 0.95 * seconds);
    if (++frames_ == 1) return;
    still += share < 0.2 ? 1 : 0;
    leaps += share > 2.0 ? 1 : 0;
  }
  int frames() const { return frames_; }

  int still = 0;
  int leaps = 0;

 private:
  Vec3 feet_{0.0};
  int frames_ = 0;
};

class Practice : public testing::TestWithParam<int> {};

TEST_P(Practice, EverybodyMovesEvenly) {
  ManualClock clock;
  MainLoop loop(clock);
  TestMatch practice;
  ZrvActor& own = practice.add(Team::red, {0, 0, 10});
  ZrvActor& other = practice.add(Team::blue, {10, 0, 0});
  ZrvLocalFeel feel(clock);
  Whereabouts whereabouts(practice.match, &feel);
  Runner own_runner, other_runner;
  const Connection tick = loop.tick.connect([&] {
    for (ZrvActor* fighter : {&own, &other})
      practice.match.submit(fighter->actor_id,
                            circle(practice.match.tick + 1, fighter->last_received_sequence + 1, *fighter));
    practice.match.step();
    whereabouts.tick(&own);
  });
  const Connection frame = loop.frame.connect([&](double seconds) {
    whereabouts.frame(seconds, loop.tick_fraction());
    if (practice.match.tick < 3) return;
    own_runner.see(whereabouts.of(own).position, seconds);
    other_runner.see(whereabouts.of(other).position, seconds);
  });
  Random random(1);
  const int frame_us = 1'000'000 / GetParam();
  for (int i = 0; i < 10 * GetParam(); ++i) {
    loop.turn();
    clock.advance_us(random.whole(frame_us * 3 / 4, frame_us * 5 / 4));
  }
  for (const Runner* runner : {&own_runner, &other_runner}) {
    EXPECT_GT(runner->frames(), 9 * GetParam());
    EXPECT_EQ(runner->still, 0);
    EXPECT_EQ(runner->leaps, 0);
  }
}
INSTANTIATE_TEST_SUITE_P(FrameRates, Practice, testing::Values(30, 60, 144, 240));

class Online : public testing::WithParamInterface<int>, public LinkTest {};

TEST_P(Online, EverybodyMovesEvenlyOnABadLine) {
  frame_rate = GetParam();
  relay.conditions = {.delay_ms = 30, .jitter_ms = 20};
  join();
  relay.conditions.loss = 0.02;
  server.world.phase = Phase::active;
  const int other = server.world.spawn_human("0b1f6f0e-2c7e-4f0a-9a6d-5d3c1f6f7a12", Team::blue)->actor_id;
  connections.push_back(server.loop.tick.connect([&] {
    ZrvActor& fighter = *server.world.get_actor(other);
    server.world.submit(other, circle(server.world.tick + 1, fighter.last_received_sequence + 1, fighter));
  }));

  LiveMatch live(client, clock, shipped_content());
  ZrvLocalFeel feel(clock);
  Whereabouts whereabouts(live, &feel);
  std::int64_t sequence = 0;
  connections.push_back(loop.tick.connect([&] {
    live.take_snapshots();
    const ZrvActor* own = live.fighter();
    live.act(own ? circle(live.tick(), ++sequence, *own) : ZrvRules::command(live.tick(), ++sequence));
    whereabouts.tick(live.fighter());
  }));
  Runner own_runner, other_runner;
  const std::int64_t settled_ms = clock.ms() + 2000;
  connections.push_back(loop.frame.connect([&](double seconds) {
    whereabouts.frame(seconds, loop.tick_fraction());
    if (clock.ms() < settled_ms) return;
    own_runner.see(whereabouts.of(*live.fighter()).position, seconds);
    other_runner.see(whereabouts.of(*live.world.get_actor(other)).position, seconds);
  }));
  run_ms(62000);
  EXPECT_GT(own_runner.frames(), 59 * frame_rate);
  EXPECT_EQ(own_runner.still, 0);
  EXPECT_EQ(own_runner.leaps, 0);
  EXPECT_LT(other_runner.still, other_runner.frames() / 1000);
  EXPECT_LT(other_runner.leaps, other_runner.frames() / 1000);
  connections.clear();
}
INSTANTIATE_TEST_SUITE_P(FrameRates, Online, testing::Values(30, 60, 144, 240));

}  // namespace
}  // namespace zrv
