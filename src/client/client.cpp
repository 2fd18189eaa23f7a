#include "client/client.h"

#include <algorithm>
#include <string>

#include "base/resources.h"
#include "client/shell/client_app.h"
#include "engine/ui/label.h"

namespace zrv {

namespace {

constexpr int ABOVE_ALL = 1000;

Label& add_frame_counter(UiRoot& ui) {
  auto& counter = ui.add_layer("FrameRate", ABOVE_ALL).add<Label>("FramesASecond");
  counter.set_text_align(Align::centre);
  counter.set_outline(Outline{.width = 4.0f});
  const auto place = [&] {
    const Rect safe = ui.safe_area().grown(-12.0f);
    const float height = counter.min_height(safe.size.x);
    counter.set_rect({{safe.left(), safe.bottom() - height}, {safe.size.x, height}});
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
  ClientApp app(*window, loop, resources, Files(user_data_folder()));
  if (!app.load()) return 1;
  app.open_first_screen();
  Label& frames = add_frame_counter(app.display().ui());
  FrameRate& rate = app.care().frames;
  FrameRate enough(clock);  // where drawing doesn't wait for the display
  while (!loop.stopped()) {
    loop.turn();  // the display sets the pace, unless there is a cap
    enough.most = window->enough_frames();
    if (const std::int64_t us = std::max(rate.frame_done(), enough.frame_done()); us > 0)
      MainLoop::sleep_us(us);
    frames.set_text(std::to_string(rate.last_second()) + " fps");
    frames.show(app.practice() != nullptr);
  }
  return loop.exit_code();
}

}  // namespace zrv
