// What players do with keys, mouse, fingers and gamepads, as the window reports it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math.h"

namespace zrv {

// Keys by their place on the keyboard, not by what is printed on them. Letters, digits and signs are their
// upper-case character; the others stand above all characters. Stored in settings files: never renumber.
namespace Key {
enum : int {
  none = 0,
  space = ' ',
  escape = 0x1000,
  enter,
  tab,
  backspace,
  insert,
  remove,
  home,
  end,
  page_up,
  page_down,
  left,
  right,
  up,
  down,
  shift,  // left and right count as one, as do Ctrl, Alt and Meta
  ctrl,
  alt,
  meta,
  caps_lock,
  menu,
  back,
  volume_up,
  volume_down,
  f1 = 0x1100,     // to f1 + 23
  pad_0 = 0x1200,  // number pad: pad_0 to pad_0 + 9
  pad_add = 0x1210,
  pad_subtract,
  pad_multiply,
  pad_divide,
  pad_point,
};

// What a key is called: "W", "Space", "Shift", "Escape". Empty for a code that is no key.
std::string name(int key);
}  // namespace Key

enum class MouseButton : int { left = 1, middle = 2, right = 3 };

// The numbers are stored in settings files: never renumber.
enum class PadButton : int {
  a,
  b,
  x,
  y,
  back,
  guide,
  start,
  left_stick,
  right_stick,
  left_shoulder,
  right_shoulder,
  up,
  down,
  left,
  right
};
enum class PadAxis : int { left_x, left_y, right_x, right_y, left_trigger, right_trigger };

// Positions and distances are units of the interface's canvas (engine/ui/ui_root.h), so that they can be
// compared with controls. Only the mouse's `relative` is as the mouse counts: looking around must not depend
// on the window's size.
struct InputEvent {
  enum class Kind {
    key,           // code = key, pressed, repeat, shift, ctrl
    text,          // text typed, for text fields
    mouse_button,  // code = MouseButton, pressed, position
    mouse_motion,  // position, relative
    wheel,         // position, relative.y > 0 away from the user
    touch,         // device = finger, pressed, position; the first finger is 0
    drag,          // device = finger, position, relative
    pad_button,    // device = gamepad, code = PadButton, pressed
    pad_axis,      // device = gamepad, code = PadAxis, value -1 to 1, triggers 0 to 1
  };

  Kind kind = Kind::key;
  int device = 0;
  int code = 0;
  bool pressed = false;
  bool repeat = false;
  bool shift = false;  // held with the key
  bool ctrl = false;   // or Meta, which has its place on some keyboards
  float value = 0.0f;
  Vec2f position{0.0f};
  Vec2f relative{0.0f};
  std::string text{};

  bool is_key(int key) const { return kind == Kind::key && code == key; }
  bool is_button(PadButton button) const {
    return kind == Kind::pad_button && code == static_cast<int>(button);
  }
  bool is_button(MouseButton button) const {
    return kind == Kind::mouse_button && code == static_cast<int>(button);
  }
};

// Moves of the mouse with nothing between them become one that goes as far. Some mice report 8,000 times a
// second, and every event goes through the whole tree.
void merge_motions(std::vector<InputEvent>& events);

// What happens to the window and its devices.
enum class WindowNotice {
  quit,
  resized,
  focus_lost,
  focus_gained,
  paused,  // phones: the program left the screen and may be ended any time
  resumed,
  back,          // the back gesture or button; never ends the program by itself
  pads_changed,  // Window::input() knows who is left
};

}  // namespace zrv
