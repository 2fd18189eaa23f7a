#include "client/hud/vignettes.h"

#include <algorithm>
#include <cmath>

namespace zrv {
namespace {

constexpr std::int64_t HURT_MS = 600, BREAK_MS = 700;
constexpr int LOW_HEALTH = 30;

// Along all four edges: the middle is where he sees who did it.
void draw_bands(Canvas& canvas, const Vec2f& size) {
  constexpr Color BLUE{0.45f, 0.7f, 1.0f};
  const float thick = 0.06f * std::min(size.x, size.y);
  canvas.rect({{0.0f, 0.0f}, {size.x, thick}}, BLUE);
  canvas.rect({{0.0f, size.y - thick}, {size.x, thick}}, BLUE);
  for (const float x : {0.0f, size.x - thick})
    canvas.rect({{x, thick}, {thick, size.y - 2.0f * thick}}, BLUE);
}

}  // namespace

Vignettes::Vignettes(const Clock& clock)
    : Control("Vignettes"),
      clock_(clock),
      damage_(add<Vignette>("DamageVignette", Color{0.75f, 0.02f, 0.02f})),
      armor_(add<Control>("ArmorBands")),
      snitched_(add<Vignette>("SnitchedVignette", Color{1.0f, 0.42f, 0.05f})) {
  filter = Filter::ignore;
  fill_parent();
  armor_.paint = [this](Canvas& canvas) { draw_bands(canvas, size()); };
  for (Control* flash : {static_cast<Control*>(&damage_), &armor_, static_cast<Control*>(&snitched_)}) {
    flash->filter = Filter::ignore;
    flash->fill_parent();
    flash->hide();
  }
}

void Vignettes::hurt() {
  hurt_until_ms_ = clock_.ms() + HURT_MS;
}

void Vignettes::break_armor() {
  broken_until_ms_ = clock_.ms() + BREAK_MS;
}

void Vignettes::update(const Vitals& vitals, bool snitched) {
  low_ = vitals.alive && vitals.health <= LOW_HEALTH;
  seen_ = snitched;
}

void Vignettes::set_strength(Control& flash, float strength) {
  flash.show(strength > 0.01f);
  flash.opacity = strength;
}

void Vignettes::on_frame(double /*seconds*/) {
  const std::int64_t now = clock_.ms();
  const auto pulse = [now](float ms) { return std::sin(static_cast<float>(now % 1'000'000) / ms); };
  const auto left = [now](std::int64_t until, std::int64_t whole) {
    return std::clamp(static_cast<float>(until - now) / static_cast<float>(whole), 0.0f, 1.0f);
  };
  set_strength(armor_, 0.35f * left(broken_until_ms_, BREAK_MS));
  set_strength(damage_, std::max(0.9f * left(hurt_until_ms_, HURT_MS),
                                 low_ ? 0.35f * (0.7f + 0.3f * pulse(250.0f)) : 0.0f));
  set_strength(snitched_, seen_ ? 0.13f + 0.09f * pulse(180.0f) : 0.0f);
}

}  // namespace zrv
