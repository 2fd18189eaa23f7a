#include "client/hud/layout/draft.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/theme.h"

namespace zrv {
namespace {

constexpr float RIM = 4.0f;  // around letters

TextTier tier_of(HudPart part) {
  switch (part) {
    case HudPart::score:
    case HudPart::ammunition:
    case HudPart::respawn:
      return TextTier::hud_score;
    case HudPart::health:
    case HudPart::streak:
      return TextTier::hud_status;
    case HudPart::caption:
      return TextTier::caption;
    case HudPart::sidearm:
    case HudPart::rifle:
    case HudPart::shotgun:
    case HudPart::special:
      return TextTier::button;
    default:
      return TextTier::metadata;
  }
}

Rect safe_area(const LayoutInput& in) {
  if (in.touch_device && !in.display_safe.empty()) return in.display_safe.grown(-12.0f);
  return {{20.0f, 14.0f}, glm::max(in.size - Vec2f(40.0f, 28.0f), 1.0f)};
}

float touch_units(const LayoutInput& in, float dp) {
  return std::ceil(dp * in.units_a_dp - 0.001f);
}

float button_side(const LayoutInput& in, float hud_scale) {
  const float least = touch_units(in, 48.0f);
  return std::max(least, std::round(std::max(52.0f, least) * hud_scale));
}

}  // namespace

Draft::Draft(const LayoutInput& input, const LayoutMeasure& measuring, const Choice& chosen)
    : in(input),
      measure(measuring),
      choice(chosen),
      safe(safe_area(in)),
      least_side(std::min(safe.size.x, safe.size.y)),
      hud_scale(std::min(in.hud_scale, choice.buttons)),
      unit(button_side(in, hud_scale)),
      gap(std::max(8.0f, touch_units(in, 8.0f))),
      scale(std::max(1.0f, std::min(std::max(in.text_scale, in.hud_scale), choice.texts))),
      free(safe, gap, Vec2f(LEAST_TEXT)) {
  out.safe = safe;
  out.unit = unit;
  out.gap = gap;
  out.compact = in.touch_device && safe.size.x < 600.0f && safe.size.y > safe.size.x;
  out.tight = out.compact || (in.touch_device && safe.size.y < 500.0f);
}

void Draft::put(HudPart part, const Rect& rect) {
  out.parts[part].rect = rect;
  out.parts[part].shown = in.parts[part].shown;
  free.take(rect);
}

bool Draft::place(HudPart part, const Rect& rect) {
  const bool room = !rect.empty() && free.holds(rect);
  if (room) put(part, rect);
  return room;
}

bool Draft::seat(HudPart part, const Vec2f& size, const Vec2f& wish, float reach) {
  const std::optional<Rect> found = free.nearest(size, wish);
  const bool room = found && glm::distance(found->at, wish) <= reach;
  if (room) put(part, *found);
  return room;
}

FreeSpace Draft::room_around(float middle_free, const Vec2f& least, bool now) const {
  FreeSpace space(safe, gap, least);
  if (middle_free > 0.0f) space.take(Rect{(in.size - middle_free) * 0.5f, Vec2f(middle_free)}.grown(-gap));
  for (std::size_t i = 0; i < HUD_PARTS; ++i) {
    const auto part = static_cast<HudPart>(i);
    const bool there = placed(part) && (!now || out.parts[part].shown);
    if (part != HudPart::hit_marker && part != HudPart::reload_ring && there) space.take(rect(part));
  }
  return space;
}

Font Draft::font(HudPart part) const {
  const TextTier tier = tier_of(part);
  const Font font = Theme::font_for(tier).scaled(scale);
  if (const float size = out.parts[part].text_size; size > 0.0f) return font.sized(size);
  const bool small = out.tight && tier == TextTier::metadata;
  return font.sized(small ? std::round(12.0f * scale) : font.size);
}

float Draft::text_height(const Font& of) const {
  return std::ceil(measure.fonts.line_height(of));
}

float Draft::width(HudPart part, std::string_view text) const {
  return std::ceil(measure.fonts.width(font(part), text)) + 2.0f * RIM;
}

Vec2f Draft::area(const Font& of, std::string_view text, float width) const {
  const auto lines = measure.fonts.lines(of, text, width - 2.0f * RIM, Wrap::words);
  float widest = 0.0f;
  for (const TextLine& one : lines) widest = std::max(widest, one.width);
  return {std::ceil(widest) + 2.0f * RIM, text_height(of) * static_cast<float>(lines.size())};
}

void Draft::fit(HudPart part, std::string_view text, float width, float least) {
  const float wanted = this->width(part, text), size = font(part).size;
  if (wanted <= width) return;
  float& chosen = out.parts[part].text_size;
  chosen = std::max(least, std::floor(size * (width - 2.0f * RIM) / (wanted - 2.0f * RIM)));
  while (chosen > least && this->width(part, text) > width) --chosen;
}

}  // namespace zrv
