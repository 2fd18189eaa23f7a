#include <algorithm>
#include <cmath>
#include <utility>

#include "client/hud/hit_feedback.h"
#include "client/hud/layout/layout_steps.h"
#include "client/hud/objective_panel.h"

namespace zrv {
namespace {

using enum HudPart;

// So many steps to the left of the menu's button, and down.
bool place_by_menu(Draft& draft, HudPart part, float left, float down) {
  const Rect button = draft.rect(menu);
  const float step = button.size.x + draft.gap;
  return draft.place(part, {button.at + step * Vec2f(-left, down), button.size});
}

constexpr float LEAST_CARD = 10.0f;  // size of its letters
constexpr float CARD_WIDTHS[] = {120.0f, 160.0f, 225.0f};

// How high the cards of the first so many call-ins are at that width.
float cards_height(const Draft& draft, float width, std::size_t count) {
  constexpr float BAR = 5.0f, BETWEEN = 4.0f;
  const Vec2f margin = news_margin(draft.out.tight);
  float height = -BETWEEN;
  for (std::size_t i = 0; i < count; ++i)
    height += draft.area(call_status, draft.in.call_status[i], width - 2.0f * margin.x).y + 2.0f * margin.y +
              BAR + BETWEEN;
  return height;
}

// Where at least the first card finds room with small letters.
std::optional<Rect> room_for_cards(Draft& draft, const FreeSpace& space) {
  const std::size_t count = draft.in.call_status.size();
  float& size = draft.out.parts[call_status].text_size;
  const Vec2f most{320.0f, cards_height(draft, CARD_WIDTHS[0], count)};
  const float wanted = std::exchange(size, LEAST_CARD);
  std::optional<Rect> room;
  for (const float width : CARD_WIDTHS)
    if (!room)
      room =
          space.roomiest({width, cards_height(draft, width, 1)}, most, {draft.safe.left(), draft.top_band});
  size = wanted;
  return room;
}

}  // namespace

void place_throwable(Draft& draft) {
  const Rect button = draft.rect(menu);
  const Vec2f below = button.at + Vec2f(0.0f, button.size.y + draft.gap);
  draft.need(place_by_menu(draft, throwable, 1.0f, 0.0f) ||
             draft.seat(throwable, button.size, below, draft.reach()));
}

// Smaller rather than in the way, which is anywhere but below the score. The arrows that tell who shoots are
// worth more where both find room.
bool place_practice_card(Draft& draft) {
  constexpr float FACTORS[] = {1.0f, 0.85f, 0.72f, 0.62f};
  const float least = draft.packed() ? 150.0f : 80.0f;
  const float screen = draft.in.size.x;
  const bool buttons = !draft.out.tight;
  FreeSpace clear = draft.free;
  clear.take(Rect{draft.in.size * 0.5f, Vec2f(0.0f)}.grown(DamageMarks::reach(draft.in.size)));
  struct Try {
    const FreeSpace& free;
    float reach;
  };
  for (const auto& [free, reach] : {Try{clear, 0.5f * screen},
                                    {draft.free, 0.15f * screen},
                                    {draft.free, 0.5f * screen},
                                    {draft.free, screen}})
    for (const float factor : FACTORS) {
      const float text_scale = draft.scale * factor;
      const float most = buttons ? 0.5f * screen : 400.0f * text_scale;
      for (float width = most; width > least; width *= 0.9f) {
        const Vec2f size = draft.measure.card_size({width, text_scale, draft.unit, draft.gap, buttons});
        if (size.x > width + 0.5f) break;
        // A card without buttons stands in the corner, where no length of its text makes it jump.
        const float left = buttons ? (screen - width) * 0.5f : draft.safe.right() - width;
        const Vec2f wish{left, draft.top_band};
        const std::optional<Rect> found = free.nearest(size, wish);
        if (!found || glm::distance(found->at, wish) > reach) continue;
        draft.put(practice_card, *found);
        draft.out.card_scale = text_scale;
        return true;
      }
    }
  return false;
}

void place_view(Draft& draft) {
  place_by_menu(draft, view, 2.0f, 0.0f) || place_by_menu(draft, view, 0.0f, 1.0f);
}

// The button for the cover run stands in the row of the menu's button; where fingers need that row for more,
// beside the buttons of the right thumb.
void place_cover(Draft& draft) {
  if (!draft.in.touch_active || draft.choice.lesson) {
    place_by_menu(draft, cover, 1.0f, 0.0f);
  } else if (draft.out.compact) {
    place_by_menu(draft, cover, 3.0f, 0.0f);
  } else {
    const Rect beside = draft.rect(medkit);
    draft.place(cover, {beside.at - Vec2f(beside.size.x + draft.gap, 0.0f), beside.size});
  }
}

bool place_feed(Draft& draft) {
  const Vec2f most{320.0f, draft.out.tight ? 110.0f : 180.0f};
  const Rect& safe = draft.safe;
  const auto found =
      draft.free.roomiest({104.0f, draft.packed() ? LEAST_NEWS : 48.0f}, most, {safe.right(), safe.top()});
  if (found) draft.put(kill_feed, *found);
  return found.has_value();
}

// The cards of call-ins stand where the news stood, if there is no other place, with smaller letters rather
// than half a warning.
void place_call_status(Draft& draft) {
  if (!draft.in.parts[call_status].shown) return;
  float& size = draft.out.parts[call_status].text_size;
  size = std::max(14.0f, std::round(14.0f * draft.scale));
  std::optional<Rect> room = room_for_cards(draft, draft.free);
  if (!room) {
    draft.out.parts[kill_feed] = {};
    if (draft.packed()) draft.out.parts[effects] = {};  // they find a gap later
    room = room_for_cards(draft, draft.room_around(draft.aim(), {CARD_WIDTHS[0], LEAST_TEXT}, true));
  }
  if (!room) return;
  const std::size_t count = draft.in.call_status.size();
  while (size > LEAST_CARD && cards_height(draft, room->size.x, count) > room->size.y) --size;
  draft.put(call_status, *room);
}

void place_version(Draft& draft) {
  const Vec2f size = draft.in.parts[version].least;
  float right = draft.rect(menu).left() - draft.gap;
  for (const HudPart button : {throwable, view, cover})
    if (draft.placed(button) && draft.rect(button).top() == draft.safe.top())
      right = std::min(right, draft.rect(button).left() - draft.gap);
  draft.place(version, {{right - size.x, draft.safe.top()}, size});
}

void place_hint_and_objective(Draft& draft) {
  const float map = draft.placed(minimap) ? draft.rect(minimap).size.y + draft.gap : 0.0f;
  const Vec2f below_map = draft.safe.at + Vec2f(0.0f, map);
  const Vec2f hint = draft.area(input_hint, draft.text(input_hint), draft.in.size.x);
  draft.seat(input_hint, hint, below_map, 2.0f * draft.unit);
  if (!draft.in.parts[objective].shown) return;
  const Vec2f least = draft.in.parts[objective].least;
  const float width = std::max(least.x, ZrvObjectiveDirectionPanel::WIDTH * draft.scale);
  draft.seat(objective, {width, least.y}, below_map);
}

}  // namespace zrv
