// What it costs to write the state of a match as text.
#include <benchmark/benchmark.h>

#include "tests/sim/wire/busy_snapshot.h"

namespace zrv {
namespace {

void write(benchmark::State& state, const Snapshot& snapshot) {
  JsonText text;
  for (auto _ : state) {
    text.clear();
    write_snapshot(snapshot, text);
    benchmark::DoNotOptimize(text.text().data());
  }
  state.counters["bytes"] = static_cast<double>(text.text().size());
}
BENCHMARK_CAPTURE(write, usual, usual_snapshot());
BENCHMARK_CAPTURE(write, busy, busy_snapshot());

}  // namespace
}  // namespace zrv
