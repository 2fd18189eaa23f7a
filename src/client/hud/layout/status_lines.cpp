#include <algorithm>
#include <cmath>

#include "client/hud/layout/layout_steps.h"
#include "client/hud/round_button.h"

namespace zrv {
namespace {

using enum HudPart;

constexpr HudPart CALLS[] = {snitch, homies, driveby, hero};
constexpr float CLOSE = 4.0f;  // between lines that belong together

// Whether the calls stand beside the pad, as on phones that are held sideways.
bool calls_beside_pad(const Draft& draft) {
  return draft.in.touch_active && draft.out.tight && !draft.out.compact;
}

// Where the calls want to stand: beside the pad, else at the right edge, below all that is there.
Vec2f calls_wish(const Draft& draft, float width) {
  if (calls_beside_pad(draft)) {
    // Where that leaves room around the crosshair, the news beside them get longer lines.
    constexpr float NEWS = 200.0f, AROUND = 110.0f;
    const float aim = 0.5f * draft.in.size.x - AROUND, news = draft.safe.left() + NEWS;
    const float left = std::max(draft.rect(movement).right(), std::min(news, aim - width));
    return {left + draft.gap, draft.top_band};
  }
  const float left = draft.safe.right() - width;
  const bool below_score = draft.in.touch_active || left < draft.rect(score).right() + draft.gap;
  return {left, below_score ? draft.top_band : draft.rect(menu).bottom() + draft.gap};
}

float call_side(const Draft& draft) {
  if (draft.out.tight) return draft.unit;
  const float least = draft.in.touch_active ? draft.unit : std::max(40.0f, 0.82f * draft.unit);
  return std::max(least, 0.085f * draft.least_side * draft.hud_scale);
}

// The calls stand two by two with the streak above; in a column or row only where nothing else helps.
bool place_calls(Draft& draft, float caption) {
  const float side = call_side(draft), step = side + draft.gap;
  draft.fit(streak, "STREAK 00", step + side);
  const float text = draft.text_height(streak), longest = draft.width(streak, "STREAK 00");
  for (const int columns : {2, 1, 4}) {
    if (columns != 2 && !draft.scattered()) break;
    const float width = std::max(static_cast<float>(columns) * step - draft.gap, longest);
    const Vec2f size{width, text + CLOSE + static_cast<float>(4 / columns) * (step + caption) - draft.gap};
    const Vec2f wish = calls_wish(draft, width);
    const std::optional<Rect> found = draft.free.nearest(size, wish);
    if (!found || glm::distance(found->at, wish) > draft.reach()) continue;
    draft.put(streak, {found->at, {width, text}});
    for (int i = 0; i < 4; ++i) {
      // The calls follow the order of their keys, or begin nearest to the thumb.
      const bool from_left = calls_beside_pad(draft) || !draft.in.touch_active;
      const int column = from_left ? i % columns : columns - 1 - i % columns;
      const Vec2f cell(column, i / columns);
      const Vec2f at = Vec2f(0.0f, text + CLOSE) + Vec2f(step, step + caption) * cell;
      draft.put(CALLS[i], {found->at + at, {side, side + caption}});
    }
    return true;
  }
  return false;
}

}  // namespace

void place_corners(Draft& draft) {
  const Rect& safe = draft.safe;
  const float line = draft.text_height(health);
  const float bar = std::max(18.0f, 0.038f * safe.size.y) * draft.scale;
  const float vitals = std::clamp(0.22f * draft.in.size.x, 200.0f, 380.0f) * draft.scale;
  const float width = std::min(vitals, safe.size.x);
  const Vec2f corner{safe.left(), safe.bottom() - bar - line - CLOSE};
  draft.need(draft.free.holds({corner, {width, safe.bottom() - corner.y}}));
  draft.put(health, {corner, {width, line}});
  draft.put(health_bar, {{safe.left(), safe.bottom() - bar}, {width, bar}});
  const float longest = draft.width(ammunition, "Machine Pistol · L 00 | R 00");
  const Vec2f rounds{std::min(std::max(0.24f * draft.in.size.x, longest), safe.size.x), line};
  draft.fit(ammunition, draft.text(ammunition), rounds.x);
  draft.need(draft.seat(ammunition, rounds, safe.at + safe.size - rounds));
}

// Low phones have no room for whole captions below.
void place_calls(Draft& draft) {
  const float caption = std::ceil(ZrvHudWidgets::RoundButton::caption_line(draft.scale));
  draft.need(place_calls(draft, caption) || place_calls(draft, 0.0f));
}

// Power-ups are told above the ammunition, in one line or two.
void place_effects(Draft& draft) {
  constexpr std::string_view LONGEST = "SHOES 00s · DUAL 00s";
  const Rect below = draft.rect(ammunition);
  const float whole = draft.width(effects, LONGEST);
  for (const float width : {whole, 0.65f * whole}) {
    const Vec2f size = draft.area(effects, LONGEST, width);
    if (draft.seat(effects, size, {below.right() - size.x, below.top() - size.y - draft.gap})) return;
  }
}

// The hint for players with keys stands below the buttons that it is about.
void place_call_hint(Draft& draft) {
  const Vec2f size{draft.width(call_hint, draft.text(call_hint)), draft.text_height(call_hint)};
  const Rect above = draft.rect(driveby);
  draft.seat(call_hint, size, {above.right() - size.x, above.bottom() + draft.gap}, 2.0f * draft.unit);
}

}  // namespace zrv
