#include "client/hud/hit_feedback.h"

#include <algorithm>
#include <cmath>

namespace zrv {
namespace {

constexpr std::int64_t HIT_MARKER_MS = 200, HIT_KILL_MS = 380, HIT_PULSE_MS = 72, HIT_FADE_MS = 150;
constexpr std::int64_t MARK_MS = 1100;
constexpr std::size_t MAX_MARKS = 4;

float part(std::int64_t of, std::int64_t whole) {
  return std::clamp(static_cast<float>(of) / static_cast<float>(whole), 0.0f, 1.0f);
}

}  // namespace

HitMarker::HitMarker(const Clock& clock) : Control("HitMarker"), clock_(clock) {
  filter = Filter::ignore;
}

void HitMarker::hit(bool kill) {
  from_ms_ = clock_.ms();
  until_ms_ = from_ms_ + (kill ? HIT_KILL_MS : HIT_MARKER_MS);
  kill_ = kill;
  queue_redraw();
}

void HitMarker::on_frame(double /*seconds*/) {
  if (until_ms_ == 0) return;
  if (clock_.ms() >= until_ms_) until_ms_ = 0;
  queue_redraw();
}

void HitMarker::on_draw(Canvas& canvas) {
  if (until_ms_ == 0) return;
  const std::int64_t now = clock_.ms();
  const float pulse = 1.0f - part(now - from_ms_, HIT_PULSE_MS);
  const float alpha = std::min(1.0f, part(until_ms_ - now, HIT_FADE_MS) * (1.0f + 0.35f * pulse));
  const Color color = kill_ ? Color::hex(0xff3b3b) : Color{};
  const Vec2f centre = size() * 0.5f;
  const float inner = 9.0f - 1.5f * pulse, outer = 20.0f + 5.0f * pulse;
  const auto stroke = [&](const Color& ink, float width) {
    for (const Vec2f& way : {Vec2f(1, 1), Vec2f(-1, 1), Vec2f(1, -1), Vec2f(-1, -1)})
      canvas.line(centre + way * inner, centre + way * outer, ink, width);
  };
  stroke(Color{0.0f, 0.0f, 0.0f, 0.6f * alpha}, 5.0f + 0.8f * pulse);
  stroke(color.alpha(alpha), 2.6f + 1.1f * pulse);
}

DamageMarks::DamageMarks(const Clock& clock) : Control("DamageDirection"), clock_(clock) {
  filter = Filter::ignore;
  fill_parent();
}

void DamageMarks::add_mark(const Vec3& to_source, bool armored) {
  if (std::hypot(to_source.x, to_source.z) < 0.01) return;
  if (marks_.size() == MAX_MARKS) marks_.erase(marks_.begin());
  marks_.push_back({std::atan2(-to_source.x, -to_source.z), clock_.ms(), armored});
  queue_redraw();
}

void DamageMarks::turn(double view_yaw) {
  view_yaw_ = view_yaw;
  if (marks_.empty()) return;
  std::erase_if(marks_, [now = clock_.ms()](const Mark& mark) { return now - mark.born >= MARK_MS; });
  queue_redraw();
}

void DamageMarks::on_draw(Canvas& canvas) {
  for (const Mark& mark : marks_) draw_mark(canvas, mark, 1.0f - part(clock_.ms() - mark.born, MARK_MS));
}

void DamageMarks::draw_mark(Canvas& canvas, const Mark& mark, float fade) const {
  const Vec2f centre = size() * 0.5f;
  const float radius = DamageMarks::radius(size());
  const float angle = Canvas::UPWARDS - static_cast<float>(wrap_angle(mark.yaw - view_yaw_));
  const auto arc = [&](float at, float half, const Color& color, float width) {
    canvas.arc(centre, at, angle - half, angle + half, color, width);
  };
  arc(radius, 0.32f, Color{0.0f, 0.0f, 0.0f, 0.35f * fade}, 14.0f);
  arc(radius, 0.3f, Color{1.0f, 0.12f, 0.1f, 0.85f * fade}, 10.0f);
  if (mark.armored) arc(radius + 8.0f, 0.24f, Color{0.45f, 0.7f, 1.0f, 0.9f * fade}, 4.0f);
  const Vec2f way{std::cos(angle), std::sin(angle)}, side{-way.y, way.x};
  const Vec2f tip = centre + way * (radius + ARROW);
  canvas.polygon(
      std::array{tip, tip - 18.0f * way + 14.0f * side, tip - 11.0f * way, tip - 18.0f * way - 14.0f * side},
      Color{1.0f, 0.2f, 0.15f, 0.95f * fade});
}

}  // namespace zrv
