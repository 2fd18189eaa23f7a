// A layout in the making. What is placed first has the better place; all later things keep clear of it.
#pragma once

#include <algorithm>
#include <limits>
#include <string_view>

#include "client/hud/layout/free_space.h"
#include "client/hud/layout/layout_input.h"

namespace zrv {

inline constexpr float LEAST_TEXT = 12.0f;  // no line is lower
inline constexpr float LEAST_NEWS = 26.0f;  // height of one line of the news

// How the controls for fingers stand.
enum class Arrangement : std::uint8_t {
  usual,     // they stand around the button to fire with, and beside the pad
  packed,    // they stand side by side along the lower edge, on low phones
  flat,      // the same on the lowest phones, with the call-ins in a row above the pad
  scattered  // they stand wherever there is room, on the smallest phones
};

struct Draft {
  struct Choice {
    // Nothing is made larger than so many times what it was designed for, whatever the player wants.
    float buttons = 0.9f;
    float texts = 1.0f;
    Arrangement arrangement = Arrangement::usual;
    // The buttons for the right thumb are all of one size, which takes less room.
    bool grid = false;
    // The practice card is there, and buttons that the lesson has no use for are not.
    bool lesson = false;
    bool calls = true;
    bool zones = false;  // there is room for them, also in modes that have none
  };
  Draft(const LayoutInput& input, const LayoutMeasure& measuring, const Choice& choice);

  const LayoutInput& in;
  const LayoutMeasure& measure;
  const Choice choice;
  LayoutResult out;

  Rect safe;
  float least_side;  // of the safe area
  float hud_scale;
  float unit;   // a button's side
  float gap;    // between any two things
  float scale;  // of texts
  FreeSpace free;
  float top_band = 0.0f;  // where the score and the zones end
  bool complete = true;   // all that nobody can play without has a place

  // Empty for parts without a place.
  const Rect& rect(HudPart part) const { return out.parts[part].rect; }
  bool placed(HudPart part) const { return !rect(part).empty(); }
  void put(HudPart part, const Rect& rect);
  // There or nowhere.
  bool place(HudPart part, const Rect& rect);
  // As near to there as it can stand, but no farther than that.
  bool seat(HudPart part, const Vec2f& size, const Vec2f& wish,
            float reach = std::numeric_limits<float>::max());
  bool packed() const { return flat() || choice.arrangement == Arrangement::packed; }
  bool flat() const { return choice.arrangement == Arrangement::flat; }
  bool scattered() const { return choice.arrangement == Arrangement::scattered; }
  void need(bool placed) { complete = complete && placed; }
  // How wide a square around the crosshair nothing may cover for long; low phones leave less free.
  float aim() const {
    const float least = std::min(in.size.x, in.size.y);
    return std::min(std::max(least - 240.0f, least / 4.0f), 120.0f);
  }
  // The middle of the screen is for looking.
  Rect middle() const { return {in.size * Vec2f(0.32f, 0.35f), in.size * Vec2f(0.36f, 0.3f)}; }
  // The room that no part takes, without that much around the crosshair, for things of at least that size.
  // `now`: parts that the match doesn't show at the moment take none.
  FreeSpace room_around(float middle_free, const Vec2f& least, bool now = false) const;
  // How far from its place a button may stand.
  float reach() const { return in.touch_active && !scattered() ? unit : std::numeric_limits<float>::max(); }

  const std::string& text(HudPart part) const { return in.parts[part].text; }
  Font font(HudPart part) const;
  float text_height(const Font& font) const;
  float text_height(HudPart part) const { return text_height(font(part)); }
  float width(HudPart part, std::string_view text) const;
  // The text as it wraps at that width.
  Vec2f area(const Font& font, std::string_view text, float width) const;
  Vec2f area(HudPart part, std::string_view text, float width) const { return area(font(part), text, width); }
  // Takes a smaller font when the text is wider than that, but none below `least`.
  void fit(HudPart part, std::string_view text, float width, float least = 11.0f);
};

}  // namespace zrv
