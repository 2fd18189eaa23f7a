#include "client/hud/damage_numbers.h"

#include <algorithm>
#include <cmath>

namespace zrv {
namespace {

constexpr std::size_t MAX_NUMBERS = 5;
constexpr std::int64_t LIFE_MS = 900;
constexpr float RISE = 42.0f;

}  // namespace

DamageNumbers::DamageNumbers(const Clock& clock, const Control& bar, const Label& health)
    : Control("HealthDamageFloats"), clock_(clock), bar_(bar), health_(health) {
  filter = Filter::ignore;
  fill_parent();
}

void DamageNumbers::add_loss(int amount) {
  if (losses_.size() == MAX_NUMBERS) losses_.erase(losses_.begin());
  losses_.push_back({"-" + std::to_string(amount), clock_.ms()});
  queue_redraw();
}

void DamageNumbers::clear() {
  if (losses_.empty()) return;
  losses_.clear();
  queue_redraw();
}

float DamageNumbers::age(const Loss& loss) const {
  return static_cast<float>(clock_.ms() - loss.born) / static_cast<float>(LIFE_MS);
}

void DamageNumbers::on_frame(double /*seconds*/) {
  if (losses_.empty()) return;
  std::erase_if(losses_, [this](const Loss& loss) { return age(loss) >= 1.0f; });
  queue_redraw();
}

// One row, so that a burst can be read.
void DamageNumbers::on_draw(Canvas& canvas) {
  const Font font = Font{.bold = true}.sized(std::floor(std::max(13.0f, 0.024f * size().y * size_scale)));
  const float gap = 6.0f * std::max(1.0f, size_scale);
  float width = -gap;
  for (const Loss& loss : losses_) width += canvas.fonts().width(font, loss.text) + gap;
  const Rect& bar = bar_.rect();
  const float beside = health_.rect().left() + canvas.fonts().width(health_.font(), health_.text()) + gap;
  Vec2f at{std::max(beside, bar.left() + 0.55f * bar.size.x - 0.5f * width), bar.top() - 4.0f * size_scale};
  // The armour's number follows; where there is no room before it, they stand above.
  if (at.x + width > bar.right()) at = {bar.left(), health_.rect().top() - 4.0f * size_scale};
  for (const Loss& loss : losses_) {
    const float fade = 1.0f - age(loss);
    canvas.text(at - Vec2f(0.0f, age(loss) * RISE * size_scale), loss.text, font, Color::hex(0xff5a4a, fade),
                {Color{0.0f, 0.0f, 0.0f, 0.75f * fade}, 4.0f});
    at.x += canvas.fonts().width(font, loss.text) + gap;
  }
}

}  // namespace zrv
