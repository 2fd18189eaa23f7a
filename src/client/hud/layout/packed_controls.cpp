// How the buttons stand on phones that are held sideways and have lost height to a browser's bars:
//   score                                             view      throwable  menu
//   zones                                             ammunition
//   health   streak                                   medkit    grenade    crouch
//   pad      snitch   homies                          interact  aim        jump
//            driveby  hero    special  the other guns sprint    reload     fire
// The smallest have their call-ins in a row above the pad, the streak beside the score, and the special gun
// in the place of the view.
#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

using enum HudPart;

constexpr float CLOSE = 4.0f;  // between lines that belong together

void place_packed_guns(Draft& draft, float left) {
  const float step = draft.unit + draft.gap, top = draft.safe.bottom() - draft.unit;
  const auto place = [&](HudPart gun, const Vec2f& at) {
    draft.fit(gun, "AUTO 12", draft.unit + CLOSE);
    return draft.place(gun, {at, Vec2f(draft.unit)});
  };
  for (int i = 0; const HudPart gun : {sidearm, rifle, shotgun})
    draft.need(place(gun, {left + step * static_cast<float>(i++), top}));
  draft.need(place(special, {left - step, top}) ||
             place(special, draft.rect(menu).at - Vec2f(2.0f * step, 0.0f)));
}

// The call-ins stand two by two with the streak above, or in a row with the streak beside the score.
void place_packed_calls(Draft& draft, const Vec2f& at) {
  const bool row = draft.flat();
  const float step = draft.unit + draft.gap, wide = (row ? 4.0f : 2.0f) * step - draft.gap;
  const Rect top = draft.rect(score);
  Rect line{draft.safe.at, {top.left() - draft.gap - draft.safe.left(), top.size.y}};
  draft.fit(streak, "STREAK 00", row ? line.size.x : wide);
  if (!row) {
    const float high = draft.text_height(streak);
    line = {at - Vec2f(0.0f, high + CLOSE), {wide, high}};
  }
  const Rect calls{at, {wide, (row ? 1.0f : 2.0f) * step - draft.gap}};
  draft.need(draft.free.holds(line) && draft.free.holds(calls));
  draft.put(streak, line);
  for (int i = 0; const HudPart call : {snitch, homies, driveby, hero}) {
    const Vec2f cell = row ? Vec2f(i, 0.0f) : Vec2f(i % 2, i / 2);
    draft.put(call, {at + step * cell, Vec2f(draft.unit)});
    ++i;
  }
}

// The ammunition stands between the buttons in the corner and those for the thumb.
void place_packed_ammunition(Draft& draft, float bottom) {
  const float right = draft.safe.right(), wide = right - draft.rect(score).right() - draft.gap;
  draft.fit(ammunition, "Machine Pistol · 00 / 00", wide);
  const float line = draft.text_height(ammunition);
  draft.fit(ammunition, draft.text(ammunition), wide);
  draft.need(draft.place(ammunition, {{right - wide, bottom - line}, {wide, line}}));
}

void place_packed_vitals(Draft& draft, const Vec2f& feet, float wide) {
  constexpr float BAR = 12.0f, MOST = 18.0f;
  draft.out.parts[health].text_size = MOST;
  draft.fit(health, "Respawning", wide, 13.0f);
  const float text = draft.text_height(health);
  draft.need(draft.place(health, {{feet.x, feet.y - BAR - CLOSE - text}, {wide, text}}));
  draft.put(health_bar, {{feet.x, feet.y - BAR}, {wide, BAR}});
}

}  // namespace

void place_packed_controls(Draft& draft) {
  const Rect& safe = draft.safe;
  const float step = draft.unit + draft.gap, pad = 2.0f * draft.unit, bottom = safe.bottom();
  const Rect cluster = place_thumb_buttons(draft);
  place_packed_ammunition(draft, cluster.top() - draft.gap);
  draft.need(draft.place(movement, {{safe.left(), bottom - pad}, Vec2f(pad)}));
  const float guns = cluster.left() - 3.0f * step, beside_pad = safe.left() + pad + draft.gap;
  if (draft.flat()) {
    if (draft.choice.calls) place_packed_calls(draft, {safe.left(), draft.top_band});
    place_packed_vitals(draft, {beside_pad, bottom}, guns - draft.gap - beside_pad);
  } else {
    if (draft.choice.calls) place_packed_calls(draft, {beside_pad, bottom - 2.0f * step + draft.gap});
    place_packed_vitals(draft, {safe.left(), bottom - pad - draft.gap}, pad);
  }
  place_packed_guns(draft, guns);
}

}  // namespace zrv
