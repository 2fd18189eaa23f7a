// Input in a browser, which gives the pointer to a click only and takes it back when it likes.
#pragma once

#include "client/input/input_router.h"

namespace zrv {

class ZrvWebInputRouter : public ZrvInputRouter {
 public:
  using CapturePointer = std::function<void(bool captured)>;
  ZrvWebInputRouter(const InputState& input, std::function<bool()> pointer_captured,
                    CapturePointer capture_pointer);

  // --- While a match is shown.
  // The first click into it; the event then goes on to whoever wants it. `about_to_play`: the router is off,
  // but for a moment only.
  void try_capture_pointer(const InputEvent& event, bool about_to_play = false);
  // Escape gives the pointer back, and does nothing else. True when it did.
  bool handle_browser_key(const InputEvent& event);
  void release_pointer_capture();
  // Each frame: what was held when the browser took the pointer is held no more.
  void observe_browser_pointer();

 private:
  const CapturePointer capture_;
  bool captured_ = false;  // when last looked at
};

}  // namespace zrv
