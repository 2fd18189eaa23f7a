// What it costs to place the HUD of a phone anew, as whenever something on it comes, goes or tells more.
#include <benchmark/benchmark.h>

#include "tests/client/hud/layout/screens.h"

namespace zrv {
namespace {

using namespace hud_screens;

// What players meet in a match, one after the other.
std::vector<LayoutInput> moments(const Format& phone) {
  std::vector<LayoutInput> all;
  for (const Mode mode : {Mode::turf, Mode::tdm})
    for (const bool down : {false, true}) {
      LayoutInput calm = input_for(phone, {.mode = mode, .down = down});
      calm.parts[caption] = calm.parts[banner] = calm.parts[effects] = {.shown = false};
      LayoutInput busy = input_for(phone, {.mode = mode, .down = down});
      busy.parts[call_status].shown = !down;
      busy.call_status = {"YOU GOT SNITCHED ON · THEY SEE YOU  00", "HOMIES ROLLING WITH YOU  00"};
      all.insert(all.end(), {calm, busy});
    }
  return all;
}

void place_hud(benchmark::State& state, const Format& phone) {
  const std::vector<LayoutInput> inputs = moments(phone);
  std::size_t next = 0;
  for (auto step : state) benchmark::DoNotOptimize(layout(inputs[next++ % inputs.size()]));
}
BENCHMARK_CAPTURE(place_hud, small_phone, {{667, 375}})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(place_hud, phone, {{844, 390}, true, true})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(place_hud, below_browser_bars, {{740, 300}})->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(place_hud, upright, {{390, 844}, true, true})->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
