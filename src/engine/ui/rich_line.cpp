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

// A word may go on in the next run; it moves to the next line as a whole, unless it is longer than a line.
std::vector<RichLine::Piece> RichLine::lay(float width) const {
  const Fonts& fonts = ui()->fonts();
  const float line_height = fonts.line_height(font());
  std::vector<Piece> done, word;
  Vec2f at{0.0f};
  float word_width = 0.0f;
  const auto next_line = [&] { at = {0.0f, at.y + line_height}; };
  const auto put = [&](Piece piece) {
    piece.at = at;
    at.x += piece.width;
    done.push_back(piece);
  };
  const auto end_word = [&] {
    if (at.x > 0.0f && at.x + word_width > width) next_line();
    for (const Piece& piece : word) {
      if (word_width <= width) {
        put(piece);
        continue;
      }
      for (std::string_view rest = piece.text; !rest.empty();) {
        const std::string_view from = rest;
        if (!take_character(rest)) rest.remove_prefix(1);
        const std::string_view letter = from.substr(0, from.size() - rest.size());
        const float wide = fonts.width(font_of(*piece.run), letter);
        if (at.x > 0.0f && at.x + wide > width) next_line();
        put({piece.run, letter, wide});
      }
    }
    word.clear();
    word_width = 0.0f;
  };
  for (const Run& run : runs_) {
    const Font set = font_of(run);
    for (std::string_view rest = run.text; !rest.empty();) {
      const bool space = rest.front() == ' ';
      const std::string_view text = rest.substr(0, space ? 1 : rest.find(' '));
      rest.remove_prefix(text.size());
      const float wide = fonts.width(set, text);
      if (space) {
        end_word();
        at.x += wide;
      } else {
        word.push_back({&run, text, wide});
        word_width += wide;
      }
    }
  }
  end_word();
  return done;
}

float RichLine::content_height(float width) const {
  if (!ui()) return 0.0f;
  const std::vector<Piece> pieces = lay(width);
  return (pieces.empty() ? 0.0f : pieces.back().at.y) + ui()->fonts().line_height(font());
}

void RichLine::on_draw(Canvas& canvas) {
  const float ascent = canvas.fonts().ascent(font());
  for (const Piece& piece : lay(size().x))
    canvas.text(piece.at + Vec2f(0.0f, ascent), piece.text, font_of(*piece.run), piece.run->color, outline());
  Control::on_draw(canvas);
}

}  // namespace zrv
