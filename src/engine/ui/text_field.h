// Fields for typing: one line, or several that wrap.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/text/text_edit.h"
#include "engine/ui/control.h"
#include "engine/ui/label.h"

namespace zrv {

class TextField : public Control {
 public:
  explicit TextField(std::string name = {}, std::string placeholder = {});
  std::string_view type_name() const override { return "TextField"; }

  const std::string& text() const { return edit_.text(); }
  void set_text(std::string_view text);  // emits nothing
  void select_all();                     // what is typed next takes its place
  const std::string& placeholder() const { return placeholder_; }
  void set_limit(int characters);    // 0: none
  void set_editable(bool editable);  // the focus stays: it may be off for a moment only
  bool editable() const { return editable_; }
  bool accepts_focus() const override { return editable_ && Control::accepts_focus(); }

  Signal<std::string> changed;    // by the player
  Signal<std::string> submitted;  // Enter

 protected:
  TextField(std::string name, std::string placeholder, Wrap wrap);
  std::string_view kind() const override { return "TextField"; }
  float content_width() const override;
  float content_height(float width) const override;
  void on_draw(Canvas& canvas) override;
  bool on_pointer(const PointerEvent& event) override;
  bool on_key(const InputEvent& event) override;
  void on_hover(bool hovered) override;
  bool takes_text() const override { return true; }

 private:
  bool on_command(int key, bool select);
  void on_shortcut(int key);
  void edited(bool text_changed);
  std::vector<TextLine> lines() const;
  Rect inner() const;
  struct Spot {
    std::size_t line = 0;
    float x = 0.0f;
  };
  Spot spot(const std::vector<TextLine>& lines, std::size_t place) const;
  std::size_t place_at(const std::vector<TextLine>& lines, std::size_t line, float x) const;
  std::size_t place_under(const Vec2f& at) const;
  void move_line(int lines, bool select);
  void follow_caret(const std::vector<TextLine>& lines);
  void draw_written(Canvas& canvas, const TextLook& look);
  void draw_selection(Canvas& canvas, const std::vector<TextLine>& lines) const;

  TextEdit edit_;
  std::string placeholder_;
  Wrap wrap_;
  bool editable_ = true;
  bool hovered_ = false;
  Vec2f scrolled_{0.0f};  // how far the text is moved to the left and up
};

// Enter begins a new line. Give it a height with set_min_size.
class TextArea : public TextField {
 public:
  explicit TextArea(std::string name = {}, std::string placeholder = {})
      : TextField(std::move(name), std::move(placeholder), Wrap::smart) {}
  std::string_view type_name() const override { return "TextArea"; }
};

}  // namespace zrv
