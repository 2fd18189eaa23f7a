#include "client/input/web_input_router.h"

#include <utility>

namespace zrv {

ZrvWebInputRouter::ZrvWebInputRouter(const InputState& input, std::function<bool()> pointer_captured,
                                     CapturePointer capture_pointer)
    : ZrvInputRouter(input, std::move(pointer_captured), false), capture_(std::move(capture_pointer)) {}

void ZrvWebInputRouter::try_capture_pointer(const InputEvent& event, bool about_to_play) {
  const bool click = event.pressed && event.is_button(MouseButton::left);
  if (click && (enabled() || about_to_play) && !pointer_captured()) capture_(true);
}

bool ZrvWebInputRouter::handle_browser_key(const InputEvent& event) {
  if (!event.is_key(Key::escape) || !event.pressed || event.repeat || !pointer_captured()) return false;
  release_pointer_capture();
  return true;
}

void ZrvWebInputRouter::release_pointer_capture() {
  if (pointer_captured()) capture_(false);
  clear_held_actions();
  captured_ = false;
}

void ZrvWebInputRouter::observe_browser_pointer() {
  if (std::exchange(captured_, pointer_captured()) && !captured_) clear_held_actions();
}

}  // namespace zrv
