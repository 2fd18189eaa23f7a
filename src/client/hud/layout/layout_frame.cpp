#include <algorithm>
#include <array>
#include <cmath>

#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

using enum HudPart;

constexpr HudPart ZONES[] = {zone_a, zone_b, zone_c};
// Where the player aims; a third of the smallest phones.
constexpr float AIM = 120.0f, AIM_SHARE = 1.0f / 3.0f;

constexpr float ONE_LINE_ZONES = 494.0f;  // so wide a row has room for their names

std::array<std::string_view, 3> three_lines(std::string_view text) {
  std::array<std::string_view, 3> lines;
  for (std::string_view& line : lines) {
    const std::size_t end = std::min(text.find('\n'), text.size());
    line = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
  }
  return lines;
}

float map_side(const Draft& draft) {
  return std::min(0.27f * draft.least_side * draft.hud_scale, 0.16f * draft.safe.size.x);
}

// In one row with the menu's button; below it on upright phones.
Rect score_row(const Draft& draft) {
  const Rect& safe = draft.safe;
  const float button = draft.unit + draft.gap;
  if (draft.out.compact) return {{safe.left(), safe.top() + button}, {safe.size.x, 40.0f}};
  if (draft.out.tight) {
    // The map and up to three buttons are worth more than room around the numbers.
    const float left = std::max(button, map_side(draft) + draft.gap), room = safe.size.x - left;
    const float right = (room - 3.0f * button >= ONE_LINE_ZONES ? 3.0f : 2.0f) * button;
    const float width = std::min(556.0f, room - right);
    const float centred =
        std::clamp(safe.centre().x - width * 0.5f, safe.left() + left, safe.right() - right - width);
    return {{centred, safe.top()}, {width, std::min(40.0f, 0.11f * safe.size.y)}};
  }
  const float right = draft.in.touch_active ? 2.0f * button : button;
  const float width = std::min(500.0f * draft.scale + 56.0f, safe.size.x - button - right);
  const float left = std::min(safe.centre().x - width * 0.5f, safe.right() - right - width);
  return {{left, safe.top()}, {width, 32.0f * draft.scale + 24.0f}};
}

void place_score(Draft& draft) {
  // As long as they get, so that no goal changes their size.
  constexpr std::string_view LONGEST[] = {"RED 000", "Warmup", "000 BLUE"};
  constexpr float MARKS = 40.0f, MARGIN = 6.0f, LINE_A_SIZE = 1.37f;
  const Rect row = score_row(draft);
  const auto texts = three_lines(draft.text(score));
  float& size = draft.out.parts[score].text_size;
  size = std::round(std::min(24.0f * draft.scale, (row.size.y - 2.0f * MARGIN) / LINE_A_SIZE));
  const auto painted = [&] {
    float width = MARKS + 2.0f * MARGIN + 4.0f * (draft.out.compact ? 4.0f : 14.0f);
    for (std::size_t i = 0; i < texts.size(); ++i)
      width += std::max(draft.width(score, texts[i]), draft.width(score, LONGEST[i]));
    return width;
  };
  while (size > 14.0f && painted() > row.size.x) --size;
  draft.need(draft.place(score, row));
}

void place_zones(Draft& draft) {
  constexpr std::string_view LONGEST = "BLUE · Contested";  // that may happen there
  const Rect row = draft.rect(score);
  const float margin = draft.out.tight ? 2.0f : 6.0f;
  const float width = std::floor((row.size.x - 2.0f * draft.gap) / 3.0f);
  float height = draft.out.tight ? 0.0f : 56.0f * draft.scale;
  for (const HudPart zone : ZONES) {
    if (draft.out.tight) draft.out.parts[zone].text_size = std::round(12.0f * draft.scale);
    draft.fit(zone, LONGEST, width - 2.0f * margin);
    const std::string text = std::string(three_lines(draft.text(zone))[0]) + "\n" + std::string(LONGEST);
    height = std::max(height, draft.area(zone, text, width - 2.0f * margin).y + 2.0f * margin);
  }
  for (std::size_t i = 0; i < std::size(ZONES); ++i) {
    const float left = row.left() + static_cast<float>(i) * (width + draft.gap);
    draft.need(draft.place(ZONES[i], {{left, draft.top_band}, {width, height}}));
  }
  draft.top_band += height + draft.gap;
}

}  // namespace

void place_frame(Draft& draft) {
  const Rect& safe = draft.safe;
  const Vec2f middle = draft.in.size * 0.5f;
  const Vec2f aim(std::min(AIM, AIM_SHARE * std::min(draft.in.size.x, draft.in.size.y)));
  draft.free.take(Rect{middle - aim * 0.5f, aim}.grown(-draft.gap));
  for (const auto& [part, side] : {std::pair(hit_marker, 80.0f), std::pair(reload_ring, 92.0f)})
    draft.out.parts[part] = {{middle - side * 0.5f, Vec2f(side)}, draft.in.parts[part].shown};
  draft.put(menu, {{safe.right() - draft.unit, safe.top()}, Vec2f(draft.unit)});
  place_score(draft);
  draft.top_band = draft.rect(score).bottom() + draft.gap;
  if (ZrvModes::has_zones(draft.in.mode)) place_zones(draft);
  const float map = std::min(draft.rect(score).left() - safe.left() - draft.gap, map_side(draft));
  if (map >= 64.0f) draft.put(minimap, {safe.at, Vec2f(map)});
}

}  // namespace zrv
