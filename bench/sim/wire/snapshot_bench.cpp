// What it costs to tell clients the state of a match, and clients to understand it.
#include <benchmark/benchmark.h>

#include "base/json.h"
#include "sim/match/match.h"
#include "sim/wire/checks.h"
#include "tests/sim/shipped_content.h"
#include "tests/sim/wire/busy_snapshot.h"

namespace zrv {
namespace {

void write(benchmark::State& state, const Snapshot& snapshot) {
  JsonText text;
  for (auto _ : state) {
    // The same text serves every round, so it is emptied first; "bytes" is then the size of one
    // snapshot and not of all together.
    text.clear();
    write_snapshot(snapshot, text);
    benchmark::DoNotOptimize(text.text().data());
  }
  state.counters["bytes"] = static_cast<double>(text.text().size());
}
BENCHMARK_CAPTURE(write, usual, usual_snapshot());
BENCHMARK_CAPTURE(write, busy, busy_snapshot());

void take_and_write(benchmark::State& state) {
  ZrvMatch match(shipped_content(), {.server = true});
  match.spawn("", Team::red, true);
  match.fill_bots();
  match.phase = Phase::active;
  // Played on before the timing starts, so that the snapshot is of a match under way; afterwards
  // the match isn't stepped any more.
  for (int tick = 0; tick < 1500; ++tick) match.step();
  JsonText text;
  for (auto _ : state) {
    text.clear();
    write_snapshot(match.snapshot(), text);
    benchmark::DoNotOptimize(text.text().data());
  }
  state.counters["bytes"] = static_cast<double>(text.text().size());
}
BENCHMARK(take_and_write);

// Reads the JSON anew each round, while check() reads it once beforehand, so the difference
// between the two is what reading the JSON costs.
void parse(benchmark::State& state) {
  const std::string text = packet_text(usual_snapshot());
  for (auto _ : state)
    benchmark::DoNotOptimize(parse_snapshot(*parse_json(text), MATCH_ID, shipped_content()));
}
BENCHMARK(parse);

void check(benchmark::State& state) {
  const Json packet = *parse_json(packet_text(usual_snapshot()));
  for (auto _ : state) benchmark::DoNotOptimize(parse_snapshot(packet, MATCH_ID, shipped_content()));
}
BENCHMARK(check);

}  // namespace
}  // namespace zrv
