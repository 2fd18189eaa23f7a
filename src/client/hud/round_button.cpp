#include "client/hud/round_button.h"

#include <algorithm>
#include <cmath>

#include "client/menu/icons.h"

namespace zrv::ZrvHudWidgets {
namespace {

constexpr Color OFF{1.0f, 1.0f, 1.0f, 0.45f};

float radius_of(const Vec2f& size) {
  return std::min(size.x, size.y) * 0.5f - 2.0f;
}

// The ring stands at the top of a button that is taller than wide; the rest is for the caption.
Vec2f centre_of(const Vec2f& size) {
  return {size.x * 0.5f, std::min(size.x, size.y) * 0.5f};
}

}  // namespace

RoundButton::RoundButton(const Clock& clock, std::string name, std::string icon)
    : Button(std::move(name)), clock_(clock), icon_(std::move(icon)), glow_(add<Control>("Glow")) {
  focus_mode = FocusMode::none;
  set_styles(StyleBox{});
  glow_.fill_parent();
  glow_.filter = Filter::ignore;
  glow_.hide();
  glow_.paint = [this](Canvas& canvas) { canvas.ring(centre_of(size()), radius_of(size()), accent_, 2.5f); };
}

void RoundButton::set_icon(std::string_view icon) {
  if (icon == icon_) return;
  icon_ = icon;
  queue_redraw();
}

void RoundButton::set_caption(std::string caption) {
  if (caption == caption_) return;
  caption_ = std::move(caption);
  queue_redraw();
}

void RoundButton::set_accent(const Color& accent) {
  accent_ = accent;
  queue_redraw();
  glow_.queue_redraw();
}

void RoundButton::set_progress(float progress) {
  if (progress == progress_) return;
  progress_ = progress;
  queue_redraw();
}

void RoundButton::set_ready_glow(bool glow) {
  if (glow == glow_.shown()) return;
  glow_.show(glow);
  queue_redraw();
}

void RoundButton::on_frame(double /*seconds*/) {
  if (glow_.shown())
    glow_.opacity = 0.65f + 0.35f * std::sin(static_cast<float>(clock_.ms() % 100'000) / 180.0f);
}

// The caption is as large as the player wants his texts, and clear of the ring.
void RoundButton::draw_caption(Canvas& canvas, const Vec2f& centre, float radius, const Color& color) const {
  constexpr float FEET = 0.6f;    // where a caption inside stands, in parts of the radius
  constexpr float INSIDE = 1.5f;  // and how wide the ring is there
  const bool below = caption_below();
  const float room = below ? size().x + 2.0f : INSIDE * radius;
  Font font = Font{}.sized(std::max(below ? CAPTION : 0.32f * radius, CAPTION) * text_scale());
  std::string_view text = caption_;
  // Inside the ring only the last word has room; the icon says the rest.
  if (!below && canvas.fonts().width(font, text) > room) text.remove_prefix(text.rfind(' ') + 1);
  const float width = canvas.fonts().width(font, text);
  if (width > room) font = font.sized(font.size * room / width);
  const float feet = below ? size().y - 3.0f : centre.y + FEET * radius;
  // Letters that let something through would let their own rim through: these look as if it were a dark
  // street.
  constexpr Color STREET{0.2f, 0.2f, 0.2f};
  const Color letters = mix(STREET, color.alpha(1.0f), color.a);
  canvas.text({centre.x, feet}, text, font, letters, {Color{0.0f, 0.0f, 0.0f, 0.8f}, 3.0f}, Align::centre);
}

void RoundButton::on_draw(Canvas& canvas) {
  const Vec2f centre = centre_of(size());
  const float radius = radius_of(size());
  const Color glass = on() || held() ? GLASS_PRESSED : GLASS;
  constexpr float FAINT = 0.6f;
  canvas.disc(centre, radius, glass.alpha(glass.a * (disabled() ? FAINT : 1.0f)));
  if (!glow_.shown()) canvas.ring(centre, radius, EDGE, 1.6f);
  if (progress_ > 0.0f)
    canvas.arc(centre, radius - 3.0f, Canvas::UPWARDS,
               Canvas::UPWARDS + std::min(progress_, 1.0f) * Canvas::WHOLE_TURN, accent_, 4.0f);
  const Color color = disabled() ? OFF : TEXT;
  const bool bare = caption_.empty() || caption_below();
  draw_icon(canvas, icon_, centre - Vec2f(0.0f, bare ? 0.0f : 0.12f * radius),
            (bare ? 0.55f : 0.46f) * radius, color);
  if (!caption_.empty()) draw_caption(canvas, centre, radius, color);
}

}  // namespace zrv::ZrvHudWidgets
