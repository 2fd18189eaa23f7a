// A whole match of eight bots, and what its parts cost. Compare with sight_ray_40m of the same run.
#include <benchmark/benchmark.h>

#include "sim/match/match.h"
#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

std::unique_ptr<ZrvMatch> bot_match(Mode mode, int seed = 1) {
  auto match = std::make_unique<ZrvMatch>(shipped_content(), MatchOptions{.mode = mode, .server = true});
  match->match_id = std::to_string(seed);
  match->seed_value = seed;
  match->next_actor_id = 9;
  match->spawn("", Team::red, true);
  match->fill_bots();
  match->phase = Phase::active;
  return match;
}

// Of many matches: one may cost a tenth more than the next.
void match_tick(benchmark::State& state) {
  const Mode mode = ZrvModes::IDS[static_cast<std::size_t>(state.range(0))];
  int seed = 1;
  auto match = bot_match(mode, seed);
  for (auto _ : state) {
    match->step();
    if (match->result) {
      state.PauseTiming();
      match = bot_match(mode, ++seed);
      state.ResumeTiming();
    }
  }
  state.SetLabel(std::string(text(mode)));
  state.counters["ticks"] =
      benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(match_tick)->DenseRange(0, 2);

// One fighter's thoughts, hands and feet; a tick has eight of them.
void bot_command(benchmark::State& state) {
  auto match = bot_match(Mode::turf);
  for (int i = 0; i < 300; ++i) match->step();
  int tick = match->tick;
  std::size_t next = 0;
  for (auto _ : state) {
    if (next == 0) ++tick;
    ZrvActor& actor = *match->actors[next];
    next = (next + 1) % match->actors.size();
    if (actor.alive()) benchmark::DoNotOptimize(match->bots.command(actor, tick, false, nullptr));
  }
}
BENCHMARK(bot_command);

void fighter_step(benchmark::State& state) {
  auto match = bot_match(Mode::turf);
  ZrvActor& actor = *match->actors.front();
  Command run = ZrvRules::command(1, 0);
  run.move_y = -1.0;
  for (auto _ : state) {
    run.yaw = wrap_angle(run.yaw + 0.01);
    actor.step(run, 1, true);
  }
}
BENCHMARK(fighter_step);

void trace_shot(benchmark::State& state) {
  auto match = bot_match(Mode::turf);
  for (int i = 0; i < 300; ++i) match->step();
  const ZrvActor& shooter = *match->actors.front();
  double yaw = 0.0;
  for (auto _ : state) {
    yaw += 0.37;
    benchmark::DoNotOptimize(
        match->trace_shot(shooter, shooter.position() + UP * 1.35, forward(yaw), 70.0, match->tick - 3));
  }
}
BENCHMARK(trace_shot);

}  // namespace
}  // namespace zrv
