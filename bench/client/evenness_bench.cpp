// How evenly fighters move on the screen: in a match of bots on this machine, and in one at the far end of a
// line with 80 ms there and back, 20 ms of jitter and 2 % of loss. The time says nothing, the counters do:
// the percentage of frames that show a runner nearly still (less than a fifth of an even step) or leaping
// (more than twice an even step).
#include <benchmark/benchmark.h>

#include <map>

#include "client/link/live_match.h"
#include "client/play/bot_match.h"
#include "client/played/local_feel.h"
#include "client/played/whereabouts.h"
#include "tests/client/link/scripted_server.h"
#include "tests/client/played/evenness.h"
#include "tools/headless_client/autopilot.h"

namespace zrv {
namespace {

constexpr int SECONDS = 60;

// All fighters of a match, as they are drawn.
class Watcher {
 public:
  explicit Watcher(int frame_rate) : frame_rate_(frame_rate) {}

  void see(const ZrvMatch& match, const Whereabouts& whereabouts, double seconds) {
    if (seconds == 0.0) return;
    for (const auto& fighter : match.actors)
      ways_.try_emplace(fighter->actor_id, frame_rate_).first->second.see(whereabouts.of(*fighter), seconds);
  }
  void tell(benchmark::State& state) const {
    int frames = 0, still = 0, leaps = 0;
    for (const auto& [id, way] : ways_) {
      frames += way.frames;
      still += way.still;
      leaps += way.leaps;
    }
    state.counters["still_percent"] = 100.0 * still / std::max(1, frames);
    state.counters["leaps_percent"] = 100.0 * leaps / std::max(1, frames);
  }

 private:
  const int frame_rate_;
  std::map<int, Evenness> ways_;
};

void evenness_in_a_local_match(benchmark::State& state) {
  const int frame_rate = static_cast<int>(state.range(0));
  Watcher watcher(frame_rate);
  for (auto _ : state) {
    ManualClock clock;
    MainLoop loop(clock);
    ZrvMatch match(shipped_content(), {});
    start_bot_match(match);
    Whereabouts whereabouts(match);
    const Connection tick = loop.tick.connect([&] {
      match.step();
      whereabouts.tick();
    });
    const Connection frame = loop.frame.connect([&](double seconds) {
      whereabouts.frame(seconds, loop.tick_fraction());
      watcher.see(match, whereabouts, seconds);
    });
    for (int i = 0; i < SECONDS * frame_rate; ++i) {
      loop.turn();
      clock.advance_us(1'000'000 / frame_rate);
    }
  }
  watcher.tell(state);
}
BENCHMARK(evenness_in_a_local_match)
    ->Arg(30)
    ->Arg(60)
    ->Arg(144)
    ->Arg(240)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

struct FarMatch : LinkTest {
  explicit FarMatch(int frames_a_second) {
    frame_rate = frames_a_second;
    frame_jitter_us = 500;
    relay.conditions = {.delay_ms = 30, .jitter_ms = 20};
    join();
    relay.conditions.loss = 0.02;
    server.world.fill_bots();
    server.world.phase = Phase::active;
  }
  void TestBody() override {}

  void watch(Watcher& watcher) {
    ZrvLocalFeel feel(clock);
    LiveMatch live(client, clock, shipped_content(), &feel);
    Autopilot pilot;
    const Connection tick = loop.tick.connect([&] {
      live.take_news();
      live.act(pilot.next(live));
    });
    const Connection frame = loop.frame.connect([&](double seconds) {
      live.frame(seconds, loop.tick_fraction());
      watcher.see(live.world, live.whereabouts(), seconds);
    });
    run_ms(SECONDS * 1000);
  }
};

void evenness_in_an_online_match(benchmark::State& state) {
  const int frame_rate = static_cast<int>(state.range(0));
  Watcher watcher(frame_rate);
  for (auto _ : state) FarMatch(frame_rate).watch(watcher);
  watcher.tell(state);
}
BENCHMARK(evenness_in_an_online_match)
    ->Arg(30)
    ->Arg(60)
    ->Arg(144)
    ->Arg(240)
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace zrv
