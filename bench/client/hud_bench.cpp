// What the HUD costs in the middle of a fight.
#include <benchmark/benchmark.h>

#include "client/hud/match_hud.h"
#include "client/menu/ui_theme.h"
#include "engine/gl/textures.h"
#include "engine/window/window.h"
#include "sim/match/match.h"
#include "tests/client/input/player.h"
#include "tests/client/services.h"
#include "tests/sim/shipped_content.h"

namespace zrv {
namespace {

// The constructor sets up a fight that fills many parts of the HUD at once. After that tick()
// changes the match and hands it to the HUD, step() moves the clock and the screen on by one
// frame, and draw() paints; they are apart so that a benchmark can time just the calls it wants.
class BusyHud {
 public:
  explicit BusyHud(const Device& device) : player_(device.handheld) {
    if (!window) return;
    canvas_ = std::make_unique<CanvasRenderer>(textures_);
    screen_.ui.set_theme(ZrvUiTheme::create());
    screen_.ui.show_on(device);
    hud_ = &screen_.ui.add<ZrvMatchHud>(services_.all, player_.router, false);
    for (int i = 0; i < 8; ++i) {
      ZrvActor& one =
          *match_.spawn_human("fighter-" + std::to_string(i), i % 2 == 0 ? Team::red : Team::blue);
      // The eight stand on a slant from (-12, 0, -8) to (9, 0, 6), red and blue by turns, so the
      // first is red and the second blue.
      one.place({3.0 * i - 12.0, 0.0, 2.0 * i - 8.0});
    }
    match_.phase = Phase::active;
    fighter().streak = 7;
    match_.zones[1] = {
        .owner = Team::red, .capturing_team = Team::blue, .capture_ticks = 1, .contested = true};
    match_.snitch_until = {{match_.side(fighter()), 1'000'000}, {match_.side(*match_.actors[1]), 1'000'000}};
  }

  // He turns, fires and is shot at.
  void tick() {
    ++match_.tick;
    ++match_.active_ticks;
    // The division goes first, so a round leaves every three ticks: 29 are left at tick 3, 1 at
    // tick 87, and at tick 90 it is 30 again.
    fighter().weapon.ammo = 30 - match_.tick / 3 % 30;
    player_.router.set_view(0.02 * match_.tick, 0.0);
    if (match_.tick % 6 == 0) hud_->hit_confirmed();
    if (match_.tick % 20 == 0) {
      // As this runs at ticks 20, 40, 60 and so on, health goes round 60, 80 and 40.
      fighter().health = 40 + match_.tick % 60;
      hud_->hit_from({9.0, 0.0, 0.0}, Vec3(0.0));
      hud_->feed({FeedEntry::Kill{"Marlo", Team::blue, "Big Tone", Team::red, Cause::close}});
    }
    hud_->bind(match_, &fighter());
  }
  void step() {
    services_.clock.advance_us(16'667);
    screen_.frame();
  }
  int draw() { return screen_.ui.draw(*canvas_); }

  // Declared ahead of the textures and the canvas: members are built in this order and destroyed
  // in reverse, so the window is there before them and goes after them.
  std::unique_ptr<Window> window = Window::open({.kind = Window::Kind::offscreen, .width = 16, .height = 16});

 private:
  ZrvActor& fighter() { return *match_.actors.front(); }

  GlTextures textures_;
  std::unique_ptr<CanvasRenderer> canvas_;
  TestServices services_;
  ZrvMatch match_{shipped_content(), {}};
  TestPlayer player_;
  Screen screen_;
  ZrvMatchHud* hud_ = nullptr;
};

constexpr Device DESKTOP{};
constexpr Device PHONE{.pixels = {1828, 822},
                       .dpi = 320.0f,
                       .safe_area = {{88, 0}, {1740, 780}},
                       .handheld = true,
                       .touchscreen = true};

// A frame of sixty a second: every other one brings a tick.
void busy_hud(benchmark::State& state, const Device& device) {
  BusyHud hud(device);
  if (!hud.window) return state.SkipWithError("no OpenGL");
  int frames = 0, calls = 0;
  for (auto step : state) {
    if (++frames % 2 == 0) hud.tick();
    hud.step();
    calls = hud.draw();
  }
  state.counters["draws"] = calls;
}
BENCHMARK_CAPTURE(busy_hud, desktop, DESKTOP)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(busy_hud, phone, PHONE)->Unit(benchmark::kMicrosecond);

void hud_step(benchmark::State& state) {
  BusyHud hud(DESKTOP);
  int frames = 0;
  for (auto step : state) {
    if (++frames % 2 == 0) hud.tick();
    hud.step();
  }
}
BENCHMARK(hud_step)->Unit(benchmark::kMicrosecond);

// Ticks follow one another with no step() or draw() between, so the time is that of changing the
// match and binding it.
void hud_tick(benchmark::State& state) {
  BusyHud hud(DESKTOP);
  if (!hud.window) return state.SkipWithError("no OpenGL");
  for (auto step : state) hud.tick();
}
BENCHMARK(hud_tick)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace zrv
