#include "engine/ui/label.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/ui/ui_root.h"

namespace zrv {

void draw_text(Canvas& canvas, const Rect& area, std::string_view text, const TextLook& look,
               const TextSetting& setting) {
  const Fonts& fonts = canvas.fonts();
  const float line_height = fonts.line_height(look.font);
  const std::vector<TextLine> lines = fonts.lines(look.font, text, area.size.x, setting.wrap);
  const float height = line_height * static_cast<float>(lines.size());
  float y = area.top() + (area.size.y - height) * spare_before(setting.y) + fonts.ascent(look.font);
  for (const TextLine& line : lines) {
    const bool shorten = setting.shorten && line.width > area.size.x;
    const std::string cut = shorten ? fonts.shortened(look.font, line.text, area.size.x) : std::string();
    const float width = shorten ? fonts.width(look.font, cut) : line.width;
    const float x = area.left() + (area.size.x - width) * spare_before(setting.x);
    canvas.text({x, y}, shorten ? std::string_view(cut) : line.text, look.font, look.color, look.outline);
    y += line_height;
  }
}

Label::Label(std::string name, std::string text) : Control(std::move(name)), text_(std::move(text)) {
  filter = Filter::ignore;
}

Label::Label(std::string name, std::string text, TextTier tier) : Label(std::move(name), std::move(text)) {
  apply_text(tier);
}

void Label::set_text(std::string text) {
  if (text == text_) return;
  text_ = std::move(text);
  content_changed();
}

void Label::set_text_align(Align x, Align y) {
  setting_.x = x;
  setting_.y = y;
  queue_redraw();
}

void Label::set_wrap(Wrap wrap) {
  setting_.wrap = wrap;
  content_changed();
}

void Label::set_shorten(bool shorten) {
  setting_.shorten = shorten;
  content_changed();
}

Rect Label::written() const {
  const Vec2f margin = style().margin, room = size() - 2.0f * margin;
  if (!ui() || text_.empty()) return {};
  const Fonts& fonts = ui()->fonts();
  Vec2f needed{0.0f};
  for (const TextLine& line : fonts.lines(font(), text_, room.x, setting_.wrap))
    needed = {std::max(needed.x, line.width), needed.y + fonts.line_height(font())};
  return {margin + (room - needed) * Vec2f(spare_before(setting_.x), spare_before(setting_.y)), needed};
}

float Label::content_width() const {
  const float margins = 2.0f * style().margin.x;
  if (!ui() || setting_.wrap != Wrap::none || setting_.shorten) return margins;
  // The width is in whole units, so that a text never lacks a hair of the width it was measured with.
  return std::ceil(ui()->fonts().width(font(), text_)) + margins;
}

float Label::content_height(float width) const {
  const Vec2f margin = style().margin;
  if (!ui()) return 2.0f * margin.y;
  const Fonts& fonts = ui()->fonts();
  const auto lines = fonts.lines(font(), text_, width - 2.0f * margin.x, setting_.wrap).size();
  return fonts.line_height(font()) * static_cast<float>(std::max<std::size_t>(lines, 1)) + 2.0f * margin.y;
}

void Label::on_draw(Canvas& canvas) {
  const StyleBox& box = style();
  canvas.box(box, {{0.0f, 0.0f}, size()});
  draw_text(canvas, {box.margin, size() - 2.0f * box.margin}, text_, {font(), text_color(), outline()},
            setting_);
  Control::on_draw(canvas);
}

}  // namespace zrv
