// What one match with eight players costs a dedicated server: connections, encryption, simulation and all.
// `fixed_loops` compares it with a loop that is the same everywhere, so that runs on different or busy
// machines can be compared. What the system takes to wake a process sixty times a second comes on top.
#include <benchmark/benchmark.h>

#include <chrono>
#include <ctime>

#include "tests/server/online_match.h"

namespace zrv {
namespace {

constexpr int PLAYERS = 8;
constexpr int TURNS = 60;
constexpr int FIXED_STEPS = 1'000'000;

struct RunningMatch : OnlineMatch {
  RunningMatch() {
    start(pooled());
    enter_match(PLAYERS);
    run_until([&] { return server->world().phase == Phase::active; });
  }
  void TestBody() override {}

  // Everybody runs about, shoots and asks for the time.
  void play(int turn) {
    ZrvMatch& world = server->world();
    for (std::size_t i = 0; i < players.size(); ++i) {
      WirePlayer& player = *players[i];
      if (turn % 2 == 0) {
        Command command = ZrvRules::command(world.tick + 1, ++sequence);
        command.move_y = -1.0;
        command.yaw = wrap_angle(0.01 * world.tick + static_cast<double>(i));
        command.fire = world.tick % 90 < 15;
        (void)player.network.send(player.server, messages::command(command));
      }
      if (turn % 6 == 0) (void)player.network.send(player.server, messages::clock_ping(sequence));
      player.network.poll();
      player.messages.clear();
    }
    world.active_ticks = 0;  // or the match would end
    world.red_score = world.blue_score = 0;
  }

  std::int64_t sequence = 0;
};

double processor_seconds() {
  return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

double fixed_loop_seconds() {
  const double begin = processor_seconds();
  std::uint64_t x = 88172645463325252u;
  for (int i = 0; i < FIXED_STEPS; ++i) {
    x ^= x << 13;
    x ^= x >> 7;
    x ^= x << 17;
    benchmark::DoNotOptimize(x);
  }
  return processor_seconds() - begin;
}

void match_second_with_8_players(benchmark::State& state) {
  RunningMatch match;
  double spent = 0.0;
  double fixed = 0.0;
  for (auto _ : state) {
    double second = 0.0;
    for (int turn = 0; turn < TURNS; ++turn) {
      match.play(turn);
      match.clock.advance_ms(turn % 3 == 0 ? 16 : 17);
      const double begin = processor_seconds();
      match.loop.turn();
      second += processor_seconds() - begin;
      match.line.poll();
    }
    fixed += fixed_loop_seconds();
    spent += second;
    state.SetIterationTime(second);
  }
  state.counters["fixed_loops"] = spent / fixed;
}
BENCHMARK(match_second_with_8_players)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
