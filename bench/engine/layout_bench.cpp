#include <benchmark/benchmark.h>

#include "base/resources.h"
#include "engine/scene/scene_tree.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"
#include "tools/gallery/controls.h"

namespace zrv {
namespace {

struct Gallery {
  Fonts fonts{shipped_resources()};
  SceneTree tree;
  UiRoot& ui = tree.root().add<UiRoot>(fonts);
  Gallery() {
    ui.show_on({}, 1.0f);
    build_controls(ui, 1.0f);
  }
};

// The whole page of some ninety controls, as when a window is resized.
void layout_page(benchmark::State& state) {
  Gallery gallery;
  for (int width = 1280; auto step : state) {
    width = width == 1280 ? 1270 : 1280;
    gallery.ui.show_on({.pixels = {width, 720}}, 1.0f);
    gallery.ui.layout();
  }
  state.counters["controls"] = static_cast<double>(gallery.ui.all<Control>().size());
}
BENCHMARK(layout_page)->Unit(benchmark::kMicrosecond);

// One text that changes every frame.
void layout_one_label(benchmark::State& state) {
  Gallery gallery;
  auto& label = *gallery.ui.find<Label>("Rim");
  for (int count = 0; auto step : state) {
    label.set_text(std::to_string(++count));
    gallery.ui.layout();
  }
}
BENCHMARK(layout_one_label)->Unit(benchmark::kMicrosecond);

// Nothing has changed: what every frame pays.
void layout_at_rest(benchmark::State& state) {
  Gallery gallery;
  for (auto step : state) gallery.ui.layout();
}
BENCHMARK(layout_at_rest)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
