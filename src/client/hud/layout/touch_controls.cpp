#include <algorithm>
#include <cmath>

#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

using enum HudPart;

constexpr float CLOSE = 4.0f;  // between lines that belong together

Rect joined(const Rect& one, const Rect& other) {
  if (one.empty()) return other;
  const Vec2f from = glm::min(one.at, other.at);
  return {from, glm::max(one.at + one.size, other.at + other.size) - from};
}

// The special weapon's button stands next to the other guns, where it leaves the room below the crosshair to
// texts.
void place_special(Draft& draft) {
  const Rect first = draft.rect(sidearm), last = draft.rect(shotgun);
  const Vec2f wish = draft.out.compact ? first.at - Vec2f(first.size.x + draft.gap, 0.0f)
                                       : last.at - Vec2f(0.0f, last.size.y + draft.gap);
  draft.fit(special, "AUTO 12", first.size.x + CLOSE);
  draft.need(draft.seat(special, first.size, wish, draft.reach()));
}

// The guns stand in a row beside the thumb's buttons, or above them on upright phones. Returns where the left
// thumb's room ends.
float place_guns(Draft& draft, Rect& cluster) {
  const Rect& safe = draft.safe;
  const bool above = draft.out.compact;
  const float pad = 2.0f * draft.unit + draft.gap;
  const float room = above ? (safe.size.x - 3.0f * draft.gap) / 4.0f
                           : (cluster.left() - safe.left() - pad - 3.0f * draft.gap) / 3.0f;
  const float wide = std::clamp(std::floor(room), draft.unit, (above ? 1.5f : 1.25f) * draft.unit);
  Vec2f at = above ? Vec2f(safe.right() - wide, cluster.top() - draft.gap - draft.unit)
                   : Vec2f(cluster.left() - draft.gap - wide, safe.bottom() - draft.unit);
  for (const HudPart gun : {shotgun, rifle, sidearm}) {
    draft.fit(gun, "AUTO 12", wide + CLOSE);
    draft.need(draft.place(gun, {at, {wide, draft.unit}}));
    at.x -= wide + draft.gap;
  }
  place_special(draft);
  if (!above) return at.x + wide;
  const float left = cluster.left() - draft.gap;
  cluster = joined(cluster, draft.rect(sidearm));
  return left;
}

void place_pad(Draft& draft, float right) {
  const Rect& safe = draft.safe;
  const float wanted = std::max(2.4f * draft.unit, 0.34f * draft.least_side);
  const float below_guns = safe.bottom() - draft.rect(sidearm).bottom() - draft.gap;
  const float most = std::min(wanted, draft.out.compact ? below_guns : 0.18f * safe.size.x);
  const float side = std::max(2.0f * draft.unit, std::min(right - safe.left(), most));
  draft.need(draft.place(movement, {{safe.left(), safe.bottom() - side}, Vec2f(side)}));
}

bool place_ammunition(Draft& draft, const Rect& cluster) {
  const float wide = std::max(cluster.size.x, 220.0f * draft.scale);
  draft.fit(ammunition, "Machine Pistol · 00 / 00", wide);
  const float height = draft.text_height(ammunition);
  draft.fit(ammunition, draft.text(ammunition), wide);
  return draft.place(ammunition,
                     {{draft.safe.right() - wide, cluster.top() - draft.gap - height}, {wide, height}});
}

// Health and armour stand beside the pad when there is room, else over it.
void place_vitals(Draft& draft, float right) {
  const Rect& safe = draft.safe;
  const Rect pad = draft.rect(movement);
  const float lane = std::min(std::clamp(0.22f * draft.in.size.x, 160.0f, 360.0f) * draft.scale,
                              right - pad.right() - draft.gap);
  const bool low = lane >= 150.0f * draft.scale;
  const float over = draft.out.compact ? std::min(160.0f * draft.scale, right - safe.left()) : 0.0f;
  const float wide = low ? lane : std::max(pad.size.x, over);
  const float bar = std::max(draft.out.tight ? 14.0f : 18.0f, 0.035f * draft.least_side) * draft.scale;
  draft.fit(health, "Respawning", draft.scattered() ? 0.7f * wide : wide, 13.0f);
  const float text = draft.text_height(health);
  const Vec2f size{wide, text + CLOSE + bar};
  const Vec2f wish = low ? Vec2f(pad.right() + draft.gap, safe.bottom() - size.y)
                         : Vec2f(safe.left(), pad.top() - draft.gap - size.y);
  const std::optional<Rect> found = draft.free.nearest(size, wish);
  draft.need(found.has_value());
  if (!found) return;
  draft.put(health, {found->at, {wide, text}});
  draft.put(health_bar, {{found->left(), found->bottom() - bar}, {wide, bar}});
}

// Puts whatever has not found its place anywhere.
void squeeze_in(Draft& draft) {
  constexpr std::string_view LONGEST = "Machine Pistol · L 00 | R 00";
  for (const HudPart gun : {sidearm, rifle, shotgun, special})
    if (!draft.placed(gun)) draft.seat(gun, Vec2f(draft.unit), draft.rect(interact).at);
  if (draft.placed(ammunition)) return;
  draft.fit(ammunition, LONGEST, draft.rect(health).size.x);
  const Vec2f size{draft.width(ammunition, LONGEST), draft.text_height(ammunition)};
  draft.need(draft.seat(ammunition, size, draft.rect(health).at - Vec2f(0.0f, size.y + draft.gap)));
}

}  // namespace

// Three rows of three, around the button to fire with, in the corner where the thumb rests:
//   medkit    grenade  crouch
//   interact  aim      jump
//   sprint    reload   fire
Rect place_thumb_buttons(Draft& draft) {
  const float side = std::floor(std::max(draft.unit, 0.1f * draft.least_side * draft.hud_scale));
  const float large = draft.choice.grid ? side : std::floor(1.6f * side);
  const float step = side + draft.gap, near = (large + side) * 0.5f + draft.gap, far = near + step;
  // Lined up with the edges of the large one.
  const float edge = (large - side) * 0.5f, top = -near - step;
  struct Spot {
    HudPart part;
    Vec2f at;  // of its middle, from that of the large one
  };
  const Spot spots[] = {{fire, {0.0f, 0.0f}},  {reload, {-near, edge}}, {sprint, {-far, edge}},
                        {jump, {edge, -near}}, {aim, {-near, -near}},   {interact, {-far, -near}},
                        {crouch, {edge, top}}, {grenade, {-near, top}}, {medkit, {-far, top}}};
  const Vec2f corner = draft.safe.at + draft.safe.size - large * 0.5f;
  Rect cluster;
  for (const Spot& spot : spots) {
    if (draft.choice.lesson && spot.at.y == top) continue;
    const Vec2f size(spot.part == fire ? large : side);
    const Rect rect{corner + spot.at - size * 0.5f, size};
    draft.need(draft.place(spot.part, rect));
    cluster = joined(cluster, rect);
  }
  return cluster;
}

void place_touch_controls(Draft& draft) {
  Rect cluster = place_thumb_buttons(draft);
  const float right = place_guns(draft, cluster);
  place_pad(draft, right);
  draft.need(place_ammunition(draft, cluster) || draft.scattered());
  place_vitals(draft, right);
  if (draft.scattered()) squeeze_in(draft);
}

}  // namespace zrv
