#include <algorithm>
#include <array>
#include <cmath>

#include "client/hud/layout/hud_layout.h"
#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

using enum HudPart;

constexpr HudPart ZONES[] = {zone_a, zone_b, zone_c};
constexpr std::string_view LONGEST_STATE = "BLUE · Contested";
constexpr float LEAST_MAP = 64.0f;
constexpr float MAP_SHARE = 0.16f;   // of the width, at most
constexpr float LEAST_ROW = 410.0f;  // of the score, before buttons beside it give way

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
  const float side = std::min(0.27f * draft.least_side * draft.hud_scale, MAP_SHARE * draft.safe.size.x);
  return draft.packed() ? std::max(side, LEAST_MAP) : side;
}

// How wide the buttons beside the score are: the menu and one or two more. There are as many with any
// setting, so that none moves.
float corner_buttons(const Draft& draft) {
  if (draft.packed()) return 3.0f;
  if (!draft.in.touch_active) return 2.0f;
  constexpr float BUTTON = 60.0f;
  const float row = draft.safe.size.x * (1.0f - MAP_SHARE) - 3.0f * BUTTON;
  return row >= LEAST_ROW ? 3.0f : 2.0f;
}

// How much room the map or the streak takes.
float left_of_score(const Draft& draft) {
  constexpr float STREAK = 88.0f;
  if (draft.flat()) return STREAK;
  return std::max(draft.packed() ? 0.0f : draft.unit + draft.gap, map_side(draft) + draft.gap);
}

// The score stands in one row with the menu's button; below it on upright phones. The map and buttons are
// worth more than room around the numbers.
Rect score_row(const Draft& draft) {
  const Rect& safe = draft.safe;
  const float button = draft.unit + draft.gap;
  if (draft.out.compact) return {{safe.left(), safe.top() + button}, {safe.size.x, 40.0f}};
  const float left = left_of_score(draft), right = corner_buttons(draft) * button;
  const float wanted = draft.out.tight ? 556.0f : 500.0f * draft.scale + 56.0f;
  const float width = std::min(wanted, safe.size.x - left - right);
  const float centred = std::min(safe.centre().x - width * 0.5f, safe.right() - right - width);
  const float height = draft.out.tight ? std::min(40.0f, 0.11f * safe.size.y) : 32.0f * draft.scale + 24.0f;
  return {{std::max(safe.left() + left, centred), safe.top()}, {width, height}};
}

void place_score(Draft& draft) {
  // The longest texts that the score shows, so that no goal changes their size.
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

// A zone's name is made smaller rather than broken into two lines, but only when that helps.
void fit_zone(Draft& draft, HudPart zone, std::string_view name, float width) {
  draft.fit(zone, name, width);
  if (draft.width(zone, name) > width) draft.out.parts[zone].text_size = 12.0f;
  draft.fit(zone, LONGEST_STATE, width);
}

void place_zones(Draft& draft) {
  Rect row = draft.rect(score);
  if (draft.flat()) row = {{draft.safe.left(), row.top()}, {row.right() - draft.safe.left(), 0.0f}};
  const float margin = draft.out.tight ? 2.0f : 6.0f;
  const float width = std::floor((row.size.x - 2.0f * draft.gap) / 3.0f), room = width - 2.0f * margin;
  const auto whole_name = [&](HudPart zone) { return std::string(three_lines(draft.text(zone))[0]); };
  draft.out.short_zones = draft.out.tight && std::ranges::any_of(ZONES, [&](HudPart zone) {
                            return draft.width(zone, whole_name(zone)) > room;
                          });
  const auto name_of = [&](HudPart zone) {
    return draft.out.short_zones ? short_zone(whole_name(zone)) : whole_name(zone);
  };
  for (const HudPart zone : ZONES) fit_zone(draft, zone, name_of(zone), room);
  const float size = std::min({draft.font(zone_a).size, draft.font(zone_b).size, draft.font(zone_c).size});
  float height = draft.out.tight ? 0.0f : 56.0f * draft.scale;
  for (const HudPart zone : ZONES) {
    draft.out.parts[zone].text_size = size;
    const float lines = draft.area(zone, name_of(zone) + "\n" + std::string(LONGEST_STATE), room).y;
    height = std::max(height, lines + 2.0f * margin);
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
  const Vec2f aim(draft.aim());
  draft.free.take(Rect{middle - aim * 0.5f, aim}.grown(-draft.gap));
  for (const auto& [part, side] : {std::pair(hit_marker, 80.0f), std::pair(reload_ring, 92.0f)})
    draft.out.parts[part] = {{middle - side * 0.5f, Vec2f(side)}, draft.in.parts[part].shown};
  draft.put(menu, {{safe.right() - draft.unit, safe.top()}, Vec2f(draft.unit)});
  place_score(draft);
  draft.top_band = draft.rect(score).bottom() + draft.gap;
  if (draft.choice.zones || ZrvModes::has_zones(draft.in.mode)) place_zones(draft);
  const float map = std::min(draft.rect(score).left() - safe.left() - draft.gap, map_side(draft));
  if (map >= LEAST_MAP && !draft.flat()) draft.put(minimap, {safe.at, Vec2f(map)});
}

}  // namespace zrv
