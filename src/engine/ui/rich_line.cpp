#include <utility>

#include "base/utf8.h"
#include "engine/ui/label.h"
#include "engine/ui/ui_root.h"

namespace zrv {

RichLine::RichLine(std::string name) : Control(std::move(name)) {
  filter = Filter::ignore;
}

void RichLine::set_runs(std::vector<Run> runs) {
  if (runs == runs_) return;
  runs_ = std::move(runs);
  content_changed();
}

Font RichLine::font_of(const Run& run) const {
  Font one = font();
  one.bold = one.bold || run.bold;
  one.italic = one.italic || run.italic;
  return one;
}

// Sets words one after the other. A word may go on in the next run; it moves to the next line as a whole,
// unless it is longer than a line.
class RichLine::Setter {
 public:
  Setter(const Fonts& fonts, float line_height, float room)
      : fonts_(fonts), line_height_(line_height), room_(room) {}

  void add(const Run& run, const Font& font) {
    for (std::string_view rest = run.text; !rest.empty();) {
      const bool space = rest.front() == ' ';
      const std::string_view text = rest.substr(0, space ? 1 : rest.find(' '));
      rest.remove_prefix(text.size());
      const float width = fonts_.width(font, text);
      if (space) {
        end_word();
        at_.x += width;
      } else {
        word_.push_back({&run, font, text, width});
        word_width_ += width;
      }
    }
  }

  std::vector<Piece> finish() {
    end_word();
    return std::move(done_);
  }

 private:
  void make_room(float width) {
    if (at_.x > 0.0f && at_.x + width > room_) at_ = {0.0f, at_.y + line_height_};
  }

  void put(Piece piece) {
    piece.at = at_;
    at_.x += piece.width;
    done_.push_back(piece);
  }

  void end_word() {
    const bool fits = word_width_ <= room_;
    if (fits) make_room(word_width_);
    for (const Piece& piece : word_) fits ? put(piece) : put_letters(piece);
    word_.clear();
    word_width_ = 0.0f;
  }

  void put_letters(const Piece& piece) {
    for (std::string_view rest = piece.text; !rest.empty();) {
      const std::string_view from = rest;
      if (!take_character(rest)) rest.remove_prefix(1);
      const std::string_view letter = from.substr(0, from.size() - rest.size());
      const float width = fonts_.width(piece.font, letter);
      make_room(width);
      put({piece.run, piece.font, letter, width});
    }
  }

  const Fonts& fonts_;
  float line_height_;
  float room_;
  Vec2f at_{0.0f};
  std::vector<Piece> word_;
  float word_width_ = 0.0f;
  std::vector<Piece> done_;
};

std::vector<RichLine::Piece> RichLine::lay(float width) const {
  Setter setter(ui()->fonts(), ui()->fonts().line_height(font()), width);
  for (const Run& run : runs_) setter.add(run, font_of(run));
  return setter.finish();
}

float RichLine::content_height(float width) const {
  if (!ui()) return 0.0f;
  const std::vector<Piece> pieces = lay(width);
  return (pieces.empty() ? 0.0f : pieces.back().at.y) + ui()->fonts().line_height(font());
}

void RichLine::on_draw(Canvas& canvas) {
  const float ascent = canvas.fonts().ascent(font());
  for (const Piece& piece : lay(size().x))
    canvas.text(piece.at + Vec2f(0.0f, ascent), piece.text, piece.font, piece.run->color, outline());
  Control::on_draw(canvas);
}

}  // namespace zrv
