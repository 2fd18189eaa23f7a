#include "client/hud/combat_hud.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <string>

#include "client/menu/colors.h"
#include "client/menu/icons.h"
#include "engine/ui/ui_root.h"

namespace zrv {
namespace {

constexpr Color ARMOR_EMPTY{1.0f, 1.0f, 1.0f, 0.35f};
constexpr Color COLD = Color::hex(0xff8a2a), HOT = Color::hex(0xff2a1a);
constexpr Color LATE = Color::hex(0xff4a3a);
constexpr float HEALTH_SHARE = 0.58f;
constexpr std::int64_t BREAK_MS = 700;
// Where the pieces of broken armour fly.
constexpr Vec2f SHARDS[] = {{-1.0f, -0.7f}, {-0.4f, -1.0f}, {0.3f, -1.0f}, {0.9f, -0.6f},
                            {1.0f, 0.1f},   {-0.9f, 0.2f},  {0.5f, 0.8f},  {-0.3f, 0.9f}};

Outline rim(float alpha, float width = 4.0f) {
  return {Color{0.0f, 0.0f, 0.0f, alpha}, width};
}

void draw_shield(Canvas& canvas, const Vec2f& centre, float radius, const Color& color) {
  ZrvHudWidgets::draw_icon(canvas, "shield", centre, radius, Color{0.0f, 0.0f, 0.0f, 0.6f});
  ZrvHudWidgets::draw_icon(canvas, "shield", centre, 0.78f * radius, color);
}

// What can be seen of a change, so that nothing is drawn anew for less.
std::array<int, 6> seen(const Vitals& vitals) {
  return {vitals.armor,
          vitals.armor_cap,
          static_cast<int>(vitals.heat * 50.0f),
          static_cast<int>(vitals.cook_left * 60.0f),
          vitals.alive,
          vitals.mounted};
}

}  // namespace

VitalsLane split_vitals(const Rect& lane) {
  const float gap = std::max(4.0f, 0.35f * lane.size.y);
  const float health = std::floor((lane.size.x - gap) * HEALTH_SHARE);
  return {
      {lane.at, {std::max(1.0f, health), lane.size.y}},
      {{lane.left() + health + gap, lane.top()}, {std::max(1.0f, lane.size.x - health - gap), lane.size.y}}};
}

ZrvCombatHud::ZrvCombatHud(const Clock& clock, ZrvHudWidgets::Bar& health_bar, ZrvHudWidgets::Bar& armor_bar,
                           const Label& health)
    : Control("CombatHud"), clock_(clock), health_bar_(health_bar), armor_bar_(armor_bar), health_(health) {
  filter = Filter::ignore;
  fill_parent();
}

void ZrvCombatHud::place_number(const Rect& safe) {
  safe_ = safe;
  fit_number();
}

// The armour's number stands over its bar, right of the health's text, with a shield before it.
void ZrvCombatHud::fit_number() {
  const std::string digits = std::to_string(vitals_.armor);
  const Font font = health_.font();
  const Rect &row = health_.rect(), &bar = armor_bar_.rect();
  const float health = ui() ? ui()->fonts().width(font, health_.text()) : 0.0f;
  const float armor = (ui() ? ui()->fonts().width(font, digits) : 0.0f) + 0.9f * row.size.y;
  number_fits_ = row.left() + health + 8.0f <= bar.right() - armor && armor <= bar.size.x + row.size.y;
  armor_bar_.set_label(number_fits_ ? std::string() : digits);
  queue_redraw();
}

bool ZrvCombatHud::update(const Vitals& vitals) {
  const Vitals before = std::exchange(vitals_, vitals);
  health_bar_.set_value(vitals.health_part);
  armor_bar_.show(vitals.alive);
  armor_bar_.set_value(static_cast<float>(vitals.armor) / static_cast<float>(std::max(1, vitals.armor_cap)));
  const bool new_life = before.life_id != vitals.life_id;
  if (new_life)
    for (ZrvHudWidgets::Bar* bar : {&health_bar_, &armor_bar_}) bar->settle();
  // Who puts the belt gun down gives back what it had brought him.
  const bool given_back = vitals.max_health < before.max_health;
  const bool broke = vitals.alive && !new_life && !given_back && before.armor > 0 && vitals.armor == 0;
  if (broke) {
    broke_ms_ = clock_.ms();
    armor_bar_.drain();
  }
  if (before.armor != vitals.armor || before.health != vitals.health) fit_number();
  if (seen(before) != seen(vitals)) queue_redraw();
  return broke;
}

bool ZrvCombatHud::breaking() const {
  return clock_.ms() - broke_ms_ < BREAK_MS;
}

void ZrvCombatHud::on_frame(double seconds) {
  // One frame more, for the last piece to go.
  const bool just_ended =
      clock_.ms() - broke_ms_ < BREAK_MS + static_cast<std::int64_t>(seconds * 2000.0) + 1;
  if (just_ended || vitals_.locked) queue_redraw();
}

void ZrvCombatHud::on_draw(Canvas& canvas) {
  if (vitals_.alive && number_fits_) draw_number(canvas);
  if (breaking())
    draw_break(canvas, static_cast<float>(clock_.ms() - broke_ms_) / static_cast<float>(BREAK_MS));
  if (vitals_.mounted) draw_heat(canvas);
  if (vitals_.cook_left >= 0.0f) draw_fuse(canvas);
}

void ZrvCombatHud::draw_number(Canvas& canvas) const {
  const std::string digits = std::to_string(vitals_.armor);
  const Font font = health_.font();
  const float right = armor_bar_.rect().right(), middle = health_.rect().centre().y;
  const Color color = vitals_.armor > 0 ? ARMOR_BLUE : ARMOR_EMPTY;
  canvas.text({right, middle + 0.36f * font.size}, digits, font, color, rim(0.85f), Align::end);
  const float left = right - canvas.fonts().width(font, digits);
  draw_shield(canvas, {left - 0.55f * font.size, middle}, 0.42f * font.size, color);
}

void ZrvCombatHud::draw_break(Canvas& canvas, float done) const {
  const float left = 1.0f - done;
  const Rect& bar = armor_bar_.rect();
  canvas.rect_outline(bar.grown(2.0f + 6.0f * done), Color{0.75f, 0.88f, 1.0f, 0.8f * left}, 3.0f);
  draw_shards(canvas, done);
  constexpr std::string_view WORDS = "ARMOR BROKEN";
  const Font font = Font{.bold = true}.sized(std::floor(std::max(14.0f, 0.9f * bar.size.y)));
  const float width = canvas.fonts().width(font, WORDS);
  const float x = std::max(safe_.left(), std::min(bar.centre().x - width * 0.5f, safe_.right() - width));
  canvas.text({x, bar.top() - 1.6f * bar.size.y - font.size}, WORDS, font, Color{0.75f, 0.88f, 1.0f, left},
              rim(0.8f * left));
}

void ZrvCombatHud::draw_shards(Canvas& canvas, float done) const {
  const Rect& bar = armor_bar_.rect();
  const float unit = bar.size.y, side = 0.35f * unit * (1.0f - 0.6f * done);
  for (const Vec2f& way : SHARDS) {
    const Vec2f at =
        bar.centre() + way * unit * (1.0f + 5.0f * done) + Vec2f(0.0f, 3.0f * unit * done * done);
    canvas.polygon(std::array{at + side * Vec2f(0.0f, -1.0f), at + side * Vec2f(0.7f, 0.5f),
                              at + side * Vec2f(-0.6f, 0.4f)},
                   Color{0.7f, 0.85f, 1.0f, 1.0f - done});
  }
}

void ZrvCombatHud::draw_heat(Canvas& canvas) const {
  const float width = std::clamp(0.18f * size().x, 140.0f, 300.0f),
              height = std::max(8.0f, 0.014f * size().y);
  const Rect bar{{(size().x - width) * 0.5f, 0.61f * size().y}, {width, height}};
  canvas.box({.fill = Color{0.0f, 0.0f, 0.0f, 0.55f}, .radius = height}, bar.grown(3.0f));
  Color color = mix(COLD, HOT, vitals_.heat);
  if (vitals_.locked) color.a = 0.55f + 0.45f * std::sin(static_cast<float>(clock_.ms() % 100'000) / 90.0f);
  canvas.rect({bar.at, {width * vitals_.heat, height}}, color);
  const float size = std::floor(std::max(12.0f, 1.5f * height));
  const Color ink = vitals_.locked ? color : ZrvHudWidgets::TEXT;
  canvas.text({bar.centre().x, bar.bottom() + size + 4.0f}, vitals_.locked ? "OVERHEATED" : "HEAT",
              Font{}.sized(size), ink, rim(0.8f * ink.a, 3.0f), Align::centre);
}

void ZrvCombatHud::draw_fuse(Canvas& canvas) const {
  const Vec2f middle = size() * 0.5f;
  const float radius = std::max(26.0f, 0.05f * std::min(size().x, size().y));
  const Color color = vitals_.cook_left > 0.34f ? ZrvHudWidgets::GOLD : LATE;
  canvas.ring(middle, radius, Color{0.0f, 0.0f, 0.0f, 0.45f}, 6.0f);
  canvas.arc(middle, radius, Canvas::UPWARDS, Canvas::UPWARDS + vitals_.cook_left * Canvas::WHOLE_TURN, color,
             4.0f);
  std::array<char, 8> seconds{};
  std::snprintf(seconds.data(), seconds.size(), "%.1f",
                vitals_.cook_left * ZrvRules::GRENADE_FUSE_TICKS * ZrvRules::TICK_SECONDS);
  const float size = std::floor(std::max(13.0f, 0.55f * radius));
  canvas.text(middle + Vec2f(0.0f, radius + size + 4.0f), seconds.data(), Font{}.sized(size), color,
              rim(0.8f, 3.0f), Align::centre);
}

}  // namespace zrv
