#include <algorithm>

#include <benchmark/benchmark.h>

#include "client/people/clips.h"
#include "tests/client/play/standard_view.h"

namespace zrv {
namespace {

// A whole frame of the standard view at 1280 x 720, until its last pixel is there. Twelve who all shoot may
// cost a fifth more than eight at rest.
void standard_view(benchmark::State& state, QualityTier tier, bool fight) {
  StandardView shown(tier);
  if (!shown.window) return state.SkipWithError("no OpenGL");
  if (fight) shown.start_fight();
  for (int i = 0; i < 5; ++i) shown.frame();
  shown.window->finish();
  int draws = 0, triangles = 0;  // of the frames that have most
  for (auto step : state) {
    shown.frame();
    shown.window->finish();
    draws = std::max(draws, shown.renderer->counters().draws);
    triangles = std::max(triangles, shown.renderer->counters().triangles);
  }
  state.counters["draws"] = draws;
  state.counters["triangles"] = triangles;
}
#define ZRV_VIEW_BENCH(name, tier, fight)             \
  BENCHMARK_CAPTURE(standard_view, name, tier, fight) \
      ->Unit(benchmark::kMillisecond)                 \
      ->UseRealTime()                                 \
      ->MeasureProcessCPUTime()
ZRV_VIEW_BENCH(low, QualityTier::low, false);
ZRV_VIEW_BENCH(low_fight, QualityTier::low, true);
ZRV_VIEW_BENCH(medium, QualityTier::medium, false);
ZRV_VIEW_BENCH(medium_fight, QualityTier::medium, true);
#undef ZRV_VIEW_BENCH

// The blend tree and skeleton of one fighter.
void one_skeleton(benchmark::State& state) {
  const Resources resources = shipped_resources();
  Assets assets(resources);
  const auto clips = make_clips(assets);
  const ModelPtr art = assets.model("Art/Characters/Rocketbox/Male_Adult_04/Male_Adult_04.fbx");
  if (!art) return state.SkipWithError("no people: build zrv_resources first");
  const auto body = art->instance();
  Skeleton& skeleton = *body->find<Skeleton>("GeneralSkeleton");
  BodyAnimation animation(*clips);
  animation.loco.position = 3.0f;
  for (auto step : state) {
    animation.advance(1.0 / 60.0, 0.0, skeleton);
    skeleton.update();
  }
}
BENCHMARK(one_skeleton)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
