// A layout in the making. What is placed first has the better place; all later things keep clear of it.
#pragma once

#include <limits>
#include <string_view>

#include "client/hud/layout/free_space.h"
#include "client/hud/layout/layout_input.h"

namespace zrv {

struct Draft {
  struct Choice {
    // Nothing is made larger than so many times what it was designed for, whatever the player wants.
    float limit = 1.5f;
    // The buttons for the right thumb are all of one size, which takes less room.
    bool grid = false;
    // Buttons may stand elsewhere than they should.
    bool crowded = false;
    // The practice card is there, and buttons that the lesson has no use for are not.
    bool lesson = false;
    bool calls = true;
    bool calls_first = false;  // before what is only read, where there was no room for them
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
  void need(bool placed) { complete = complete && placed; }
  // How far from its place a button may stand.
  float reach() const {
    return in.touch_active && !choice.crowded ? unit : std::numeric_limits<float>::max();
  }

  const std::string& text(HudPart part) const { return in.parts[part].text; }
  Font font(HudPart part) const;
  float text_height(HudPart part) const;
  float width(HudPart part, std::string_view text) const;
  // The text as it wraps at that width.
  Vec2f area(HudPart part, std::string_view text, float width) const;
  // Takes a smaller font when the text is wider than that, but none below `least`.
  void fit(HudPart part, std::string_view text, float width, float least = 11.0f);
};

}  // namespace zrv
