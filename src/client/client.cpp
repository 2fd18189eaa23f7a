#include "client/client.h"

#include <algorithm>

#include "base/frames.h"
#include "base/resources.h"
#include "client/shell/client_app.h"

namespace zrv {

int run_client() {
  const auto window = Window::open({});
  if (!window) return 1;
  const SystemClock clock;
  MainLoop loop(clock);
  const Resources resources = shipped_resources();
  ClientApp app(*window, loop, resources, Files(user_data_folder()));
  if (!app.load()) return 1;
  app.open_first_screen();
  FrameRate& rate = app.care().frames;
  FrameRate enough(clock);  // where drawing doesn't wait for the display
  run_frames(loop, [&] {    // the display sets the pace, unless there is a cap
    enough.most = window->enough_frames();
    return std::max(rate.frame_done(), enough.frame_done());
  });
  return loop.exit_code();
}

}  // namespace zrv
