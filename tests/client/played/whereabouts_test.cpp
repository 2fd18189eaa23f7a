#include "client/played/whereabouts.h"

#include "base/random.h"
#include "client/link/live_match.h"
#include "client/played/local_feel.h"
#include "tests/client/link/scripted_server.h"
#include "tests/client/played/evenness.h"
#include "tests/sim/test_match.h"
#include "tools/headless_client/autopilot.h"

namespace zrv {
namespace {

// Runs in a circle of two metres.
Command circle(int tick, std::int64_t sequence, const ZrvActor& fighter) {
  Command command = ZrvRules::command(tick, sequence);
  command.yaw = wrap_angle(fighter.yaw + 0.08);
  command.move_y = -1.0;
  return command;
}

class Practice : public testing::TestWithParam<int> {};

TEST_P(Practice, EverybodyMovesEvenly) {
  ManualClock clock;
  MainLoop loop(clock);
  TestMatch practice;
  ZrvActor& own = practice.add(Team::red, {0, 0, 10});
  ZrvActor& other = practice.add(Team::blue, {10, 0, 0});
  ZrvLocalFeel feel(clock);
  Whereabouts whereabouts(practice.match, &feel);
  Evenness own_way(GetParam()), other_way(GetParam());
  const Connection tick = loop.tick.connect([&] {
    for (ZrvActor* fighter : {&own, &other})
      practice.match.submit(fighter->actor_id,
                            circle(practice.match.tick + 1, fighter->last_received_sequence + 1, *fighter));
    practice.match.step();
    whereabouts.tick(&own);
  });
  const Connection frame = loop.frame.connect([&](double seconds) {
    whereabouts.frame(seconds, loop.tick_fraction());
    if (seconds == 0.0) return;
    own_way.see(whereabouts.of(own), seconds);
    other_way.see(whereabouts.of(other), seconds);
  });
  Random random(1);
  const int frame_us = 1'000'000 / GetParam();
  for (int i = 0; i < 10 * GetParam(); ++i) {
    loop.turn();
    clock.advance_us(random.whole(frame_us * 3 / 4, frame_us * 5 / 4));
  }
  for (const Evenness* way : {&own_way, &other_way}) {
    EXPECT_GT(way->frames, 9 * GetParam());
    EXPECT_EQ(way->still, 0);
    EXPECT_EQ(way->leaps, 0);
  }
}
INSTANTIATE_TEST_SUITE_P(FrameRates, Practice, testing::Values(30, 60, 144, 240));

// 80 ms there and back, and all that goes with it.
class Online : public testing::WithParamInterface<int>, public LinkTest {
 protected:
  Online() {
    frame_rate = GetParam();
    frame_jitter_us = 500;
    relay.conditions = {.delay_ms = 30, .jitter_ms = 20};
    join();
    relay.conditions.loss = 0.02;
    server.world.phase = Phase::active;
    live.emplace(client, clock, shipped_content(), &feel);
  }
  ~Online() override { connections.clear(); }

  template <class Player>
  void play(Player next) {
    connections.push_back(loop.tick.connect([this, next] {
      live->take_news();
      live->act(next());
    }));
    connections.push_back(
        loop.frame.connect([this](double seconds) { live->frame(seconds, loop.tick_fraction()); }));
    run_ms(2000);
  }

  // He and another one.
  void run_in_circles() {
    other = server.world.spawn_human("0b1f6f0e-2c7e-4f0a-9a6d-5d3c1f6f7a12", Team::blue)->actor_id;
    connections.push_back(server.loop.tick.connect([this] {
      const ZrvActor& fighter = *server.world.get_actor(other);
      server.world.submit(other, circle(server.world.tick + 1, fighter.last_received_sequence + 1, fighter));
    }));
    play([this] {
      const ZrvActor* own = live->fighter();
      return own ? circle(live->next_tick(), ++sequence, *own)
                 : ZrvRules::command(live->next_tick(), ++sequence);
    });
  }

  int other = 0;
  std::int64_t sequence = 0;
  ZrvLocalFeel feel{clock};
  std::optional<LiveMatch> live;
};

TEST_P(Online, EverybodyMovesEvenly) {
  run_in_circles();
  Evenness own_way(frame_rate), other_way(frame_rate);
  connections.push_back(loop.frame.connect([&](double seconds) {
    own_way.see(live->whereabouts().of(*live->fighter()), seconds);
    other_way.see(live->whereabouts().of(*live->world.get_actor(other)), seconds);
  }));
  run_ms(60000);
  EXPECT_GT(own_way.frames, 59 * frame_rate);
  EXPECT_EQ(own_way.still, 0);
  EXPECT_EQ(own_way.leaps, 0);
  EXPECT_GT(other_way.frames, 59 * frame_rate);
  EXPECT_LT(other_way.still, other_way.frames / 1000);
  EXPECT_LT(other_way.leaps, other_way.frames / 1000);
}

// The server tests a shot where everybody was in the tick that the player saw.
TEST_P(Online, OthersAreHitWhereTheyAreSeen) {
  run_in_circles();
  double sum = 0.0;
  int ticks = 0;
  connections.push_back(loop.tick.connect([&] {
    const ZrvActor& fighter = *server.world.get_actor(other);
    const auto then = server.world.past_position(fighter, static_cast<int>(client.last_command().view_tick));
    if (!then) return;
    sum += glm::distance(*then, live->whereabouts().of(*live->world.get_actor(other)).position);
    ++ticks;
  }));
  run_ms(20000);
  EXPECT_GT(ticks, 590);
  EXPECT_LT(sum / ticks, 0.1) << "a tick's way is 16 cm, and ticks are whole";
}

// He fights, falls and starts anew.
TEST_P(Online, CorrectionsDoNotShakeTheView) {
  server.world.fill_bots();
  Autopilot pilot;
  Vec3 from{0.0};
  play([&] {
    if (const ZrvActor* own = live->fighter()) from = own->position();
    return pilot.next(*live);
  });
  Vec3 last = live->whereabouts().of(*live->fighter()).position;
  double speed = 0.0;  // the fastest since the last frame, which may be two ticks ago
  double pace = 0.0;   // of the last tick: a wall that he slides along leaves him less speed than that
  int leaps = 0;
  connections.push_back(loop.tick.connect([&] {
    const ZrvActor& own = *live->fighter();
    pace = glm::distance(from, own.position()) * ZrvRules::HZ;
    speed = std::max({speed, pace, glm::length(own.velocity())});
  }));
  connections.push_back(loop.frame.connect([&](double seconds) {
    const ZrvActor& own = *live->fighter();
    const Vec3 now = live->whereabouts().of(own).position;
    const double step = glm::distance(std::exchange(last, now), now);
    const double now_fast = std::max(pace, glm::length(own.velocity()));
    const double faster = std::max(std::exchange(speed, now_fast), now_fast);
    if (step > ZrvLocalFeel::SNAP_DISTANCE)
      ++leaps;
    else
      EXPECT_LE(step - faster * seconds, 3.0 * seconds + 0.001) << "5 cm in a sixtieth of a second";
  }));
  const int life = live->fighter()->life_id;
  run_ms(120000);
  EXPECT_EQ(leaps, live->fighter()->life_id - life);
  EXPECT_GT(leaps, 0);
}
INSTANTIATE_TEST_SUITE_P(FrameRates, Online, testing::Values(30, 60, 144, 240));

}  // namespace
}  // namespace zrv
