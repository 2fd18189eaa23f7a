#include "client/hud/round_button.h"

#include <algorithm>
#include <cmath>

#include "client/menu/icons.h"

namespace zrv::ZrvHudWidgets {
namespace {

constexpr Color OFF{1.0f, 1.0f, 1.0f, 0.55f};

float radius_of(const Vec2f& size) {
  return std::min(size.x, size.y) * 0.5f - 2.0f;
}

}  // namespace

RoundButton::RoundButton(const Clock& clock, std::string name, std::string icon)
    : Button(std::move(name)), clock_(clock), icon_(std::move(icon)), glow_(add<Control>("Glow")) {
  focus_mode = FocusMode::none;
  set_styles(StyleBox{});
  glow_.fill_parent();
  glow_.filter = Filter::ignore;
  glow_.hide();
  glow_.paint = [this](Canvas& canvas) { canvas.ring(size() * 0.5f, radius_of(size()), accent_, 2.5f); };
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

float RoundButton::caption_size(float radius) {
  return std::floor(std::max(10.0f, 0.27f * radius));
}

void RoundButton::on_frame(double /*seconds*/) {
  if (glow_.shown())
    glow_.opacity = 0.65f + 0.35f * std::sin(static_cast<float>(clock_.ms() % 100'000) / 180.0f);
}

void RoundButton::draw_caption(Canvas& canvas, const Vec2f& centre, float radius, const Color& color) const {
  canvas.text(centre + Vec2f(0.0f, 0.62f * radius), caption_, Font{}.sized(caption_size(radius)), color,
              {Color{0.0f, 0.0f, 0.0f, 0.8f * color.a}, 3.0f}, Align::centre);
}

void RoundButton::on_draw(Canvas& canvas) {
  const Vec2f centre = size() * 0.5f;
  const float radius = radius_of(size());
  const Color glass = on() || held() ? GLASS_PRESSED : GLASS;
  canvas.disc(centre, radius, disabled() ? glass.alpha(glass.a * 0.6f) : glass);
  if (!glow_.shown()) canvas.ring(centre, radius, EDGE, 1.6f);
  if (progress_ > 0.0f)
    canvas.arc(centre, radius - 3.0f, Canvas::UPWARDS,
               Canvas::UPWARDS + std::min(progress_, 1.0f) * Canvas::WHOLE_TURN, accent_, 4.0f);
  const Color color = disabled() ? OFF : TEXT;
  const bool bare = caption_.empty();
  draw_icon(canvas, icon_, centre - Vec2f(0.0f, bare ? 0.0f : 0.12f * radius),
            (bare ? 0.55f : 0.46f) * radius, color);
  if (!bare) draw_caption(canvas, centre, radius, color);
}

}  // namespace zrv::ZrvHudWidgets
