// Texts: of one look (Label), and of several that wrap together (RichLine).
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/control.h"

namespace zrv {

// How a text stands in its area.
struct TextSetting {
  Align x = Align::start;
  Align y = Align::start;
  Wrap wrap = Wrap::none;
  bool shorten = false;  // ends lines that are too long with "…"
};
struct TextLook {
  Font font;
  Color color;
  Outline outline;
};
void draw_text(Canvas& canvas, const Rect& area, std::string_view text, const TextLook& look,
               const TextSetting& setting);

// Shows its words as they are: translate them before. A text that wraps needs no width of its own, so let it
// fill or expand, or give it a minimum width.
class Label : public Control {
 public:
  explicit Label(std::string name = {}, std::string text = {});
  Label(std::string name, std::string text, TextTier tier);
  std::string_view type_name() const override { return "Label"; }

  const std::string& text() const { return text_; }
  void set_text(std::string text);
  void set_text_align(Align x, Align y = Align::centre);
  void set_wrap(Wrap wrap);
  // Shortened texts need no width of their own either.
  void set_shorten(bool shorten);
  // Where its words stand, in its own coordinates.
  Rect written() const;

 protected:
  std::string_view kind() const override { return "Label"; }
  float content_width() const override;
  float content_height(float width) const override;
  void on_draw(Canvas& canvas) override;

 private:
  std::string text_;
  TextSetting setting_{.y = Align::centre};  // beside buttons in a row
};

// A line of texts with different looks. They are shown literally, so that names need no care.
class RichLine : public Control {
 public:
  struct Run {
    std::string text;
    Color color;
    bool bold = false;
    bool italic = false;

    bool operator==(const Run&) const = default;
  };

  explicit RichLine(std::string name = {});
  std::string_view type_name() const override { return "RichLine"; }
  const std::vector<Run>& runs() const { return runs_; }
  void set_runs(std::vector<Run> runs);

 protected:
  std::string_view kind() const override { return "Label"; }
  float content_width() const override { return 10.0f; }
  float content_height(float width) const override;
  void on_draw(Canvas& canvas) override;

 private:
  struct Piece {
    const Run* run;
    Font font;
    std::string_view text;
    float width;
    Vec2f at{0.0f};  // of its line's top left corner
  };
  class Setter;
  Font font_of(const Run& run) const;
  std::vector<Piece> lay(float width) const;

  std::vector<Run> runs_;
};

}  // namespace zrv
