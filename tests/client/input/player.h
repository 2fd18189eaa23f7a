// Somebody at the controls, without a window.
#pragma once

#include "client/input/input_router.h"

namespace zrv {

struct TestPlayer {
  explicit TestPlayer(bool handheld = false) : router(input, [this] { return captured; }, handheld) {}

  // As the window does it: the state is up to date before anybody hears of the event.
  void send(const InputEvent& event) {
    input.apply(event);
    router.observe_event(event);
  }
  void set(Switch one, bool pressed, int pad = 0) {
    switch (one.of) {
      case Switch::Of::keyboard:
        return send({.code = one.code, .pressed = pressed});
      case Switch::Of::mouse:
        return send({.kind = InputEvent::Kind::mouse_button, .code = one.code, .pressed = pressed});
      case Switch::Of::pad:
        connect(pad);
        return send(
            {.kind = InputEvent::Kind::pad_button, .device = pad, .code = one.code, .pressed = pressed});
      case Switch::Of::trigger:
        return push(static_cast<PadAxis>(one.code), pressed ? 1.0f : 0.0f, pad);
      case Switch::Of::screen:
        return router.set_touch_action(static_cast<TouchAction>(one.code), pressed);
      case Switch::Of::volume:
        return router.volume_key(static_cast<VolumeKey>(one.code), pressed);
    }
  }
  template <class What>
  void press(What what, int pad = 0) {
    set(Switch(what), true, pad);
  }
  template <class What>
  void release(What what, int pad = 0) {
    set(Switch(what), false, pad);
  }
  template <class What>
  void tap(What what, int pad = 0) {
    press(what, pad);
    release(what, pad);
  }
  void push(PadAxis axis, float value, int pad = 0) {
    connect(pad);
    send({.kind = InputEvent::Kind::pad_axis, .device = pad, .code = static_cast<int>(axis), .value = value});
  }
  void move_mouse(const Vec2f& counts) { send({.kind = InputEvent::Kind::mouse_motion, .relative = counts}); }
  // To the left, in degrees.
  void turn_mouse(double degrees) { move_mouse({static_cast<float>(-degrees * PI / 180.0 / 0.003), 0.0f}); }

  Command next() { return router.sample(++tick); }
  void wait(int ticks) {
    for (int i = 0; i < ticks; ++i) next();
  }

  InputState input;
  bool captured = true;
  ZrvInputRouter router;
  int tick = 0;

 private:
  void connect(int pad) {
    if (input.pad_name(pad).empty()) input.pad_added(pad, "Pad");
  }
};

inline double degrees(double radians) {
  return radians * 180.0 / PI;
}

}  // namespace zrv
