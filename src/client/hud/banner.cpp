#include "client/hud/banner.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/ui/ui_root.h"

namespace zrv::ZrvHudWidgets {
namespace {

constexpr float LEAST = 10.0f;
constexpr float READ = 0.7f, FADES = 2.0f, GONE = 2.6f;  // seconds

float rim(float font_size) {
  return std::max(2.0f, std::floor(font_size / 6.0f));
}

}  // namespace

Banner::Banner(const Clock& clock, std::string name) : Control(std::move(name)), clock_(clock) {
  filter = Filter::ignore;
}

void Banner::show_text(std::string text, const Color& color, float font_size) {
  Words words{std::move(text), color, font_size};
  if (!words_.text.empty() && age() < READ)
    next_ = std::move(words);
  else
    show_words(std::move(words));
}

void Banner::show_words(Words words) {
  words_ = std::move(words);
  next_ = {};
  born_ = clock_.ms();
  scale = PUNCH;
  opacity = 1.0f;
  queue_redraw();
}

float Banner::age() const {
  return static_cast<float>(clock_.ms() - born_) / 1000.0f;
}

void Banner::on_frame(double /*seconds*/) {
  if (words_.text.empty()) return;
  if (!next_.text.empty() && age() >= READ) show_words(std::move(next_));
  if (age() > GONE) return words_.text.clear(), queue_redraw();
  scale = 1.0f + (PUNCH - 1.0f) * std::max(0.0f, 1.0f - 6.0f * age());
  opacity = std::min(1.0f, 1.0f - (age() - FADES) / (GONE - FADES));
}

Font Banner::fitting_font() const {
  const Fonts& fonts = ui()->fonts();
  Font font{.face = Face::display, .size = words_.font_size};
  const auto fits = [&] {
    const Vec2f needed{fonts.width(font, words_.text), fonts.line_height(font)};
    const Vec2f spare = size() - needed - 2.0f * rim(font.size);
    return spare.x >= 0.0f && spare.y >= 0.0f;
  };
  while (font.size > LEAST && !fits()) font.size -= 1.0f;
  return font;
}

Rect Banner::written() const {
  if (!ui() || words_.text.empty()) return {};
  const Font font = fitting_font();
  const Vec2f needed{ui()->fonts().width(font, words_.text), ui()->fonts().line_height(font)};
  return {(size() - needed) * 0.5f, needed};
}

void Banner::on_draw(Canvas& canvas) {
  if (words_.text.empty()) return;
  const Font font = fitting_font();
  const Vec2f baseline{size().x * 0.5f, written().top() + canvas.fonts().ascent(font)};
  canvas.text(baseline, words_.text, font, words_.color, {Color{0.0f, 0.0f, 0.0f, 0.9f}, rim(font.size)},
              Align::centre);
}

}  // namespace zrv::ZrvHudWidgets
