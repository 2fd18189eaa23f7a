// One interface: its canvas, the pointers and keys on their way to its controls, the focus, and its drawing.
// The program has one over its window; a picture of controls inside the world has another.
//
// Once a frame: draw(), or layout() alone where nothing is drawn. Every event: input(), through
// `tree.controls = [&](const InputEvent& event) { return ui.input(event); }`.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/input_state.h"
#include "engine/ui/canvas_renderer.h"
#include "engine/ui/control.h"

namespace zrv {

class Window;

class UiRoot : public Control {
 public:
  explicit UiRoot(const Fonts& fonts, std::string name = "Interface");
  std::string_view type_name() const override { return "UiRoot"; }
  const Fonts& fonts() const { return fonts_; }

  // The canvas is pixels / scale units large.
  void set_screen(const Vec2i& pixels, float pixels_a_unit);
  float pixels_a_unit() const { return pixels_a_unit_; }
  // A unit is a density-independent pixel on phones and tablets; elsewhere the canvas is 720 units high.
  static float fitting_scale(const Vec2i& pixels, float dpi, bool handheld);

  // Gives text fields the window's keyboard and clipboard.
  void serve(Window& window) { window_ = &window; }
  std::string clipboard() const;
  void set_clipboard(const std::string& text);

  // A control over the whole canvas that lets pointers through; those with higher z lie above.
  Control& add_layer(std::string name, int z = 0);

  // --- A frame.
  void layout();
  // Over what the window's framebuffer holds, or into a picture; returns the number of draw calls.
  int draw(CanvasRenderer& renderer, const TexturePtr& picture = nullptr);

  // --- Input. True when a control used the event up.
  bool input(const InputEvent& event);
  // Nothing is held any more, and nothing held is activated: the program lost the focus.
  void release_all();
  // Off during live play: then keys only reach text fields.
  bool menu_keys = true;
  const InputState& held_keys() const { return keys_; }

  // --- Focus.
  Control* focused() const { return focused_.get(); }
  // Null takes it from whoever has it. False when the control accepts none.
  bool focus(Control* control);
  // What Tab and the arrows reach: controls of FocusMode::all in the order of the tree, from the last on to
  // the first again. Null when there are none.
  Control* focus_next(int direction);
  // Keeps focus_next inside a dialogue; null: everywhere.
  void set_focus_scope(Control* scope) { focus_scope_ = NodeRef<Control>(scope); }
  Control* focus_scope() const { return focus_scope_.get(); }
  Signal<Control*> focus_moved;

 protected:
  void on_frame(double seconds) override;

 private:
  friend class Control;
  struct Held {
    int pointer;
    NodeRef<Control> control;
    Vec2f at;  // on the canvas
  };
  struct Later {
    NodeRef<Control> control;
    std::function<void()> call;
  };
  struct Shown {
    Control::Frame frame;
    float opacity;
    Rect clip;
    bool clipped;  // by a control, not only by the screen
  };

  bool pointer_down(int pointer, const Vec2f& at);
  bool pointer_moved(int pointer, const Vec2f& at);
  bool pointer_up(int pointer, const Vec2f& at);
  Held* held_by(int pointer);
  void send(const Held& held, PointerEvent::Kind kind, const Vec2f& moved = Vec2f(0.0f));
  void collect_focusable(Control& from, std::vector<Control*>& found) const;
  bool wheel(const Vec2f& at, float steps);
  void hover(Control* control);
  bool key(const InputEvent& event);
  // Ends all business with a control and what is below it: it was hidden or left.
  void forget(const Control& control);

  void run_later();
  void tell_placed();
  void draw_control(CanvasRenderer& renderer, Control& control, const Shown& parent);
  void record_all(Control& control);
  void end_tooltip();

  const Fonts& fonts_;
  Window* window_ = nullptr;
  Vec2i pixels_{0};
  float pixels_a_unit_ = 1.0f;
  InputState keys_;
  std::vector<Held> held_;
  NodeRef<Control> hovered_;
  NodeRef<Control> focused_;
  NodeRef<Control> focus_scope_;
  Vec2f mouse_{0.0f};
  double rested_ = 0.0;  // seconds that the mouse has stayed on the control below it
  NodeRef<Control> tip_;
  std::vector<Later> later_;
  std::vector<NodeRef<Control>> placed_;  // by the layout, for their signals
};

}  // namespace zrv
