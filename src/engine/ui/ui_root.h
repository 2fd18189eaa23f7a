// One interface: its canvas, the pointers and keys on their way to its controls, the focus, and its drawing.
// `Display` (engine/display.h) has the one that fills the window, and sees to everything marked "a frame".
#pragma once

#include <cmath>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/events.h"
#include "engine/ui/canvas_renderer.h"
#include "engine/ui/control.h"

namespace zrv {

class Scroll;
class Window;

// What an interface is shown on, in physical pixels.
struct Device {
  Vec2i pixels{1280, 720};
  float dpi = 96.0f;
  Rect safe_area{};          // free of notches and system bars; empty: not known
  bool handheld = false;     // the builds for phones and tablets
  bool touchscreen = false;  // also true for many desktops

  // Pixels to a unit of the canvas. A unit is a density-independent pixel on phones and tablets; elsewhere
  // the canvas is 720 units high.
  float pixels_a_unit() const;
  // How many pixels make a density-independent one.
  float density() const;
};

class UiRoot : public Control {
 public:
  explicit UiRoot(const Fonts& fonts, std::string name = "Interface");
  std::string_view type_name() const override { return "UiRoot"; }
  const Fonts& fonts() const { return fonts_; }

  // --- What it is shown on. `resized` tells when the canvas has another size.
  void show_on(const Device& device) { show_on(device, device.pixels_a_unit()); }
  void show_on(const Device& device, float pixels_a_unit);
  const Device& device() const { return device_; }
  float pixels_a_unit() const { return pixels_a_unit_; }
  Rect safe_area() const;  // on the canvas; all of it where the device knows none
  // Whole canvas units for density-independent pixels, in which fingers are measured.
  float touch_units(float dp) const { return std::ceil(dp * units_a_dp_ - ROUNDING); }

  // The window lends its clipboard, keyboard, motor and pointer mode. Null in tests and in pictures of
  // controls.
  Window* window() const { return window_; }
  void serve(Window* window) { window_ = window; }
  // The window's notices, once the interface has followed them.
  Signal<WindowNotice> noticed;
  void notice(WindowNotice notice);

  // Adds a control over the whole canvas that lets pointers through; those with higher z lie above.
  Control& add_layer(std::string name, int z = 0);

  // --- A frame.
  void layout();
  // Draws over what the window's framebuffer holds, or into a picture; returns the number of draw calls.
  int draw(CanvasRenderer& renderer, const TexturePtr& picture = nullptr);

  // --- Input. True when a control used the event up. `used_up`: by somebody else before; then it only ends
  // what it would have ended, without activating it.
  bool input(const InputEvent& event, bool used_up = false);
  // Lets go of everything without activating it: the program lost the focus.
  void release_all();
  // Keys move the focus and press buttons. Off during live play: then they only reach text fields.
  bool menu_keys = true;

  // --- Focus.
  Control* focused() const { return focused_.get(); }
  // Whether a pointer there would find a control.
  bool meets_control(const Vec2f& at);
  // Gives the focus to a control; null takes it from whoever has it. False when the control accepts none.
  bool focus(Control* control);
  // Moves the focus, as Tab, the arrows and gamepads do: through controls of FocusMode::all in the order of
  // the tree, from the last on to the first again, inside of modal_control(). Null when there are none.
  Control* focus_next(int direction);
  // The topmost modal control on screen: a dialogue, or the list of an open picker. Null when there is none.
  Control* modal_control() { return topmost_modal(*this); }
  Signal<Control*> focus_moved;

 protected:
  void on_frame(double seconds) override;

 private:
  friend class Control;
  static constexpr float ROUNDING = 0.001f;  // 48 must not become 49 for a millionth
  struct Held {
    int pointer;
    NodeRef<Control> control;
    Vec2f at;             // on the canvas
    Vec2f start;          // where it went down
    bool presses = true;  // when it lifts
  };
  struct Tap {
    NodeRef<Control> control;
    Vec2f at{0.0f};
    double seconds = std::numeric_limits<double>::infinity();  // that have passed since
  };
  struct Shown {
    Control::Frame frame;
    float opacity;
    Rect clip;
    bool clipped;  // by a control, not only by the screen
  };

  bool pointer_down(int pointer, const Vec2f& at);
  bool pointer_moved(int pointer, const Vec2f& at);
  bool pointer_up(int pointer, const Vec2f& at, PointerEvent::Kind kind = PointerEvent::Kind::up);
  bool taps_twice(const Vec2f& at);
  Held* held_by(int pointer);
  static bool send(const Held& held, PointerEvent::Kind kind, const Vec2f& moved = Vec2f(0.0f));
  Control* taker_above(Held& held);
  void offer_above(int finger);
  static Control* topmost_modal(Control& from);
  static void collect_focusable(Control& from, std::vector<Control*>& found);
  bool wheel(const Vec2f& at, float steps);
  void hover(Control* control);
  void hover_again();
  void mouse_gone();
  Control* key_receiver();
  bool key(const InputEvent& event);
  bool turn_page(int direction);
  void bring_focus_along(Scroll& list);
  // Ends all business with a control and what is below it: it was hidden or left.
  void forget(const Control& control);

  void tell_placed();
  void draw_control(CanvasRenderer& renderer, Control& control, const Shown& parent);
  void record_all(Control& control, const Shown& parent);
  // Where the control is shown; nothing when it isn't seen.
  static std::optional<Shown> place(const Control& control, const Shown& parent);
  void end_tooltip();

  const Fonts& fonts_;
  Window* window_ = nullptr;
  Device device_;
  float pixels_a_unit_ = 1.0f;
  float units_a_dp_ = 1.0f;
  std::vector<Held> held_;
  Tap tap_;  // the last one that somebody had a use for
  NodeRef<Control> hovered_;
  NodeRef<Control> focused_;
  std::optional<Vec2f> mouse_;  // unset: captured, elsewhere, or there is none
  double rested_ = 0.0;         // seconds that the mouse has stayed on the control below it
  NodeRef<Control> tip_;
  std::string told_;                      // what it says
  std::vector<NodeRef<Control>> placed_;  // by the layout, for their signals
};

}  // namespace zrv
