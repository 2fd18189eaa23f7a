// Everything that is pressed: push buttons, toggles, check boxes, drop-down buttons, and what screens derive.
#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/control.h"
#include "engine/ui/label.h"

namespace zrv {

class Button : public Control {
 public:
  enum class Form : std::uint8_t { push, check, option };

  explicit Button(std::string name = {}, std::string text = {}, Form form = Form::push);
  std::string_view type_name() const override;

  // A press by finger, mouse, key, gamepad or screen reader emits down, pressed, up, in this order. When the
  // pointer leaves, or the button is hidden, disabled or removed under it, it emits down and up alone.
  // Receivers may free the button.
  Signal<> down;
  Signal<> pressed;
  Signal<> up;
  Signal<> pointer_left;  // the one that holds it moved off; it may come back
  Signal<bool> toggled;   // before `pressed`
  Signal<> text_changed;

  // Makes one whole press, for everything that is no pointer. False when disabled.
  bool activate();

  const std::string& text() const { return text_; }
  void set_text(std::string text);
  void set_wrap(Wrap wrap);
  void set_text_align(Align x);
  // Room before the text, for a mark that somebody draws there.
  void set_lead(float width);

  bool disabled() const { return disabled_; }
  void set_disabled(bool disabled);

  // Check boxes are toggles from the start.
  void set_toggle(bool toggle);
  bool is_toggle() const { return toggle_; }
  // Of the toggles with the same group below the same root at most one is on, and a press never turns it off.
  void set_group(std::string group) { group_ = std::move(group); }
  bool on() const { return on_; }
  void set_on(bool on);
  void set_on_quietly(bool on);  // `toggled` is not emitted

  // Held down right now.
  bool held() const { return holder_ != PointerEvent::NOBODY; }
  bool accepts_focus() const override { return !disabled_ && Control::accepts_focus(); }

 protected:
  std::string_view kind() const override;
  float content_width() const override { return width_for(0.0f); }
  float content_best_width() const override { return width_for(std::numeric_limits<float>::max()); }
  float content_height(float width) const override;
  void on_draw(Canvas& canvas) override;
  bool on_pointer(const PointerEvent& event) override;
  bool on_key(const InputEvent& event) override;
  void on_hover(bool hovered) override;
  // What it looks like now.
  Look::State state() const;

 private:
  void release();
  void press();
  std::vector<NodeRef<Button>> rest_of_group() const;
  float width_for(float room) const;
  float mark_width() const;
  float beside_text() const;
  void draw_check(Canvas& canvas, const Vec2f& centre, const Color& color) const;
  void draw_on_mark(Canvas& canvas, const Color& color) const;
  void draw_arrow(Canvas& canvas, const Vec2f& centre, const Color& color) const;

  std::string text_;
  std::string group_;
  TextSetting setting_{.x = Align::centre, .y = Align::centre};
  Form form_;
  float lead_ = 0.0f;
  bool disabled_ = false;
  bool toggle_ = false;
  bool on_ = false;
  bool hovered_ = false;
  bool inside_ = false;  // the pointer that holds it is still over it
  int holder_ = PointerEvent::NOBODY;
};

}  // namespace zrv
