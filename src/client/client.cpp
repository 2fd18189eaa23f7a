#include "client/client.h"

#include <string>

#include "base/log.h"
#include "base/main_loop.h"
#include "base/resources.h"
#include "client/play/bot_match.h"
#include "client/play/free_camera.h"
#include "client/play/match_view.h"
#include "client/quality/quality.h"
#include "engine/display.h"
#include "engine/ui/label.h"
#include "engine/window/frame_rate.h"

namespace zrv {

namespace {

constexpr Color GOLD = Color::hex(0xffc845);
constexpr int ABOVE_ALL = 1000;

Label& add_title(UiRoot& ui) {
  auto& title = ui.add<Label>("Title", "ZORVANE");
  title.set_font(Font{.face = Face::display, .size = 72.0f});
  title.set_text_color(GOLD);
  title.centre_in_parent();
  return title;
}

Label& add_frame_counter(UiRoot& ui) {
  auto& counter = ui.add_layer("FrameRate", ABOVE_ALL).add<Label>("FramesASecond");
  counter.set_text_align(Align::end);
  counter.set_outline(Outline{.width = 4.0f});
  const auto place = [&] {
    const Rect safe = ui.safe_area().grown(-12.0f);
    counter.set_rect({safe.at, {safe.size.x, 0.0f}});
  };
  counter.hear(ui.resized, place);
  place();
  return counter;
}

}  // namespace

int run_client() {
  const auto window = Window::open({});
  if (!window) return 1;
  const SystemClock clock;
  MainLoop loop(clock);
  const Resources resources = shipped_resources();
  Display display(*window, resources);
  // Loading a match takes seconds; until then the window is not empty.
  Label& title = add_title(display.ui());
  display.draw(0.0);
  display.present();

  const Content content(resources);
  if (!content.maps.load_map(ZrvMaps::DEFAULT)) {
    log_error("the default map is missing: build the game's resources first");
    return 1;
  }
  Assets assets(resources);
  ZrvMatch match(content, {});
  start_bot_match(match);
  Whereabouts whereabouts(match);
  auto& view = display.scene().add<MatchView>(match, whereabouts, assets);
  apply_quality(view, QualityTier::medium);
  auto& camera = view.add<FreeCamera>(*window);
  camera.look({0, 8, 30}, {0, 1, 0});
  camera.make_current();
  title.free_later();
  Label& frames = add_frame_counter(display.ui());

  const Connection notices = display.ui().noticed.connect([&](WindowNotice notice) {
    if (notice == WindowNotice::quit) loop.stop();
  });
  const Connection tick = loop.tick.connect([&] {
    match.step();
    whereabouts.tick();
  });
  const Connection frame =
      loop.frame.connect([&](double seconds) { whereabouts.frame(seconds, loop.tick_fraction()); });
  display.follow(loop);
  FrameRate rate(clock);
  while (!loop.stopped()) {
    loop.turn();  // the display sets the pace, unless there is a cap
    if (const std::int64_t us = rate.frame_done(); us > 0) MainLoop::sleep_us(us);
    frames.set_text(std::to_string(rate.last_second()) + " fps");
  }
  return loop.exit_code();
}

}  // namespace zrv
