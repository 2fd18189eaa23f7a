// What the HUD's layout is made from and what it answers. Lengths are canvas units, places are the HUD's.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "base/table.h"
#include "engine/rect.h"
#include "engine/text/fonts.h"
#include "sim/rules/modes.h"

namespace zrv {

enum class HudPart : std::uint8_t {
  // What fingers press, in the order in which it is looked at.
  fire,
  aim,
  reload,
  jump,
  sprint,
  interact,
  grenade,
  medkit,
  crouch,
  special,
  sidearm,
  rifle,
  shotgun,
  movement,
  throwable,
  view,
  cover,  // switches the cover run
  menu,
  snitch,
  homies,
  driveby,
  hero,
  // What is only read.
  score,
  zone_a,
  zone_b,
  zone_c,
  minimap,
  version,
  health_bar,
  health,
  ammunition,
  effects,
  streak,
  call_hint,
  input_hint,
  caption,
  banner,
  respawn,
  hit_marker,
  reload_ring,
  kill_feed,
  objective,
  practice_card,
  call_status,
  COUNT
};
inline constexpr std::size_t HUD_PARTS = static_cast<std::size_t>(HudPart::COUNT);

constexpr std::size_t rows_of(HudPart) {
  return HUD_PARTS;
}
template <class T>
using PerPart = Table<HudPart, T>;

struct LayoutInput {
  struct Part {
    bool shown = true;  // the match has a use for it
    // As it stands there now, with zeros for digits, so that counting moves nothing. The score's has three
    // lines: left, clock, right.
    std::string text;
    Vec2f least{0.0f};  // what only controls can measure: objective panel, version

    bool operator==(const Part&) const = default;
  };

  Vec2f size{0.0f};
  Rect display_safe;  // without notches; empty where none is known
  bool touch_device = false;
  bool touch_active = false;  // the controls for fingers are on the screen
  float units_a_dp = 1.0f;
  float text_scale = 1.0f;
  float hud_scale = 1.0f;
  Mode mode = Mode::turf;
  PerPart<Part> parts;
  std::vector<std::string> call_status;  // the cards' texts, likewise with zeros

  bool operator==(const LayoutInput&) const = default;
};

// The margin inside each line of the news and each card of a call-in; phones have less room for it.
inline Vec2f news_margin(bool tight) {
  return {6.0f, tight ? 3.0f : 6.0f};
}

struct LayoutMeasure {
  const Fonts& fonts;
  // The practice card, whose height follows from its width, the scale of its texts and its buttons. It may
  // need to be wider than it is asked to be.
  struct Card {
    float width;
    float text_scale;
    float unit;
    float gap;
    bool buttons;  // to read more, and to be left alone
  };
  std::function<Vec2f(const Card&)> card_size;
};

struct LayoutResult {
  struct Part {
    Rect rect;
    bool shown = false;      // and there is room for it
    float text_size = 0.0f;  // of its font
  };

  Rect safe;
  bool compact = false;      // an upright phone
  bool tight = false;        // any phone
  bool short_zones = false;  // without the part of the street that each lies in
  PerPart<Part> parts;
  // Of the practice card: the side of its buttons, the gap between them, and the scale of its texts.
  float unit = 48.0f;
  float gap = 8.0f;
  float card_scale = 1.0f;
};

}  // namespace zrv
