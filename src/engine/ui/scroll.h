// Shows a part of what is too high, with a bar at its right side.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/ui/control.h"

namespace zrv {

// The child is as wide as the room left of the bar. The control needs a height from its place or
// set_min_size. Fingers drag the content from wherever they touch it; the button below is not pressed then.
class Scroll : public Control {
 public:
  explicit Scroll(std::string name = {});
  std::string_view type_name() const override { return "Scroll"; }

  // Whole units from the top of the content, kept between 0 and content_length() - height.
  int offset() const { return offset_; }
  void set_offset(int offset);
  int content_length() const { return static_cast<int>(length_); }
  // Scrolls as little as needed to see all of the control; its top, when it is too high. It stays in sight
  // whatever the next layouts change, until somebody scrolls.
  void scroll_to(Control& below);
  // Does the same, but keeps its top `top` below the list's own, whatever comes and goes above it.
  void hold_at(Control& below, float top);
  // Turns on by what is seen now, less a little; back with -1. False at the end.
  bool turn_page(int direction);
  Signal<> scrolled;

  bool follow_focus = true;
  // `filter` speaks for the content's side only.
  Filter bar_filter = Filter::stop;
  void set_bar_width(float width);
  float bar_width() const { return bar_width_; }

 protected:
  std::string_view kind() const override { return "Scroll"; }
  float content_width() const override;
  void on_layout() override;
  void on_draw(Canvas& canvas) override;
  bool on_pointer(const PointerEvent& event) override;
  bool takes_over(const Vec2f& way) const override;
  bool on_wheel(float steps) override;
  bool meets(const Vec2f& at) const override;

 private:
  float needed_height(float width) const;
  void put_content();
  bool grab(const PointerEvent& event);
  Rect thumb() const;
  bool over_bar(const Vec2f& at) const { return bar_shown_ && at.x >= size().x - bar_width_; }

  float bar_width_ = 12.0f;
  bool bar_shown_ = false;
  bool laid_out_ = false;
  int offset_ = 0;
  float length_ = 0.0f;
  NodeRef<Control> target_;
  std::optional<float> target_top_;    // where it is held
  int holder_ = PointerEvent::NOBODY;  // the pointer that drags
  bool by_bar_ = false;
  bool moving_ = false;
  float grip_ = 0.0f;  // from the thumb's top to that pointer, or from the content's
};

}  // namespace zrv
