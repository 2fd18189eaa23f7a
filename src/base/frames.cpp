#include "base/frames.h"

#include "base/main_loop.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#endif

namespace zrv {

#ifdef __EMSCRIPTEN__
void run_frames(MainLoop& loop, const std::function<std::int64_t()>& frame_done) {
  struct Frames {
    MainLoop& loop;
    const std::function<std::int64_t()>& frame_done;
    std::int64_t due_us = 0;

    void next() {
      if (loop.stopped()) return emscripten_cancel_main_loop();
      if (loop.clock().us() < due_us) return;  // nobody may wait here
      loop.turn();
      due_us = loop.clock().us() + frame_done();
    }
  } frames{loop, frame_done};
  emscripten_set_main_loop_arg([](void* of) { static_cast<Frames*>(of)->next(); }, &frames, 0, true);
}
#else
void run_frames(MainLoop& loop, const std::function<std::int64_t()>& frame_done) {
  while (!loop.stopped()) {
    loop.turn();
    if (const std::int64_t us = frame_done(); us > 0) MainLoop::sleep_us(us);
  }
}
#endif

}  // namespace zrv
