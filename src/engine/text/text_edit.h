// A text that is being written: caret, selection and limits, without a picture.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace zrv {

// Places are bytes, always between two characters.
class TextEdit {
 public:
  std::size_t limit = 0;    // characters; 0: none
  bool line_feeds = false;  // else they become spaces

  const std::string& text() const { return text_; }
  // Foreign text is welcome: what is no UTF-8 and control characters are left out, what is too long is cut.
  void set_text(std::string_view text);
  // Writes in place of what is selected. False when nothing changed.
  bool insert(std::string_view text);
  bool erase_before();
  bool erase_after();

  std::size_t caret() const { return caret_; }
  // `select` keeps the other end of the selection where it is.
  void move_to(std::size_t place, bool select = false);
  void move_by(int characters, bool select = false);
  void select_all();
  std::size_t selection_start() const { return caret_ < anchor_ ? caret_ : anchor_; }
  std::size_t selection_end() const { return caret_ < anchor_ ? anchor_ : caret_; }
  std::string_view selected() const;

 private:
  bool erase_selected();
  std::size_t next(std::size_t place) const;
  std::size_t before(std::size_t place) const;

  std::string text_;
  std::size_t caret_ = 0;
  std::size_t anchor_ = 0;
};

}  // namespace zrv
