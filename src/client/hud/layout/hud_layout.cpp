#include "client/hud/layout/hud_layout.h"

#include <algorithm>
#include <optional>

#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

constexpr float LEAST = 0.9f, STEP = 0.05f;

// The middle of the screen is for looking.
void keep_middle_free(Draft& draft) {
  draft.free.take({draft.in.size * Vec2f(0.32f, 0.35f), draft.in.size * Vec2f(0.36f, 0.3f)});
}

// False when the texts find no good place.
bool place_texts(Draft& draft) {
  if (draft.in.touch_active) place_view(draft);
  place_cover(draft);
  const bool caption = place_caption(draft);
  place_banner(draft);
  place_effects(draft);
  keep_middle_free(draft);
  if (!draft.out.tight) place_hint_and_objective(draft);
  return place_feed(draft) && caption;
}

Draft with_controls(const LayoutInput& input, const LayoutMeasure& measure, const Draft::Choice& choice) {
  Draft draft(input, measure, choice);
  const bool touch = input.touch_active;
  place_frame(draft);
  touch ? place_touch_controls(draft) : place_corners(draft);
  if (choice.calls && !choice.calls_first) place_calls(draft);
  if (choice.lesson) draft.need(place_practice_card(draft));
  if (touch && !choice.lesson) place_throwable(draft);
  if (!touch) place_call_hint(draft);
  return draft;
}

// The largest sizes with which everything stands where it should. On the smallest phones texts, then buttons
// stand elsewhere, and some are left out.
Draft largest(const LayoutInput& input, const LayoutMeasure& measure) {
  std::optional<Draft> second_best;
  for (float limit = std::max(input.text_scale, input.hud_scale); limit > LEAST - 0.5f * STEP;
       limit -= STEP) {
    Draft draft = with_controls(input, measure, {.limit = limit});
    if (!draft.complete) continue;
    if (place_texts(draft)) return draft;
    if (!second_best || !second_best->placed(HudPart::caption)) second_best.emplace(draft);
  }
  if (second_best) return *second_best;
  Draft crowded = with_controls(input, measure, {.limit = LEAST, .crowded = true});
  if (!crowded.complete) {
    Draft::Choice choice{.limit = LEAST, .grid = true, .crowded = true};
    Draft grid = with_controls(input, measure, choice);
    if (!grid.placed(HudPart::snitch)) {
      choice.calls_first = true;
      Draft other = with_controls(input, measure, choice);
      place_texts(other);
      if (other.placed(HudPart::snitch) && other.placed(HudPart::ammunition)) return other;
    }
    place_texts(grid);
    return grid;
  }
  place_texts(crowded);
  return crowded;
}

// The practice card takes the room of what its lesson has no use for, on small phones also that of the
// call-ins. Without room for the card there is none.
Draft with_lesson(const LayoutInput& input, const LayoutMeasure& measure) {
  const Draft without = largest(input, measure);
  if (!input.parts[HudPart::practice_card].shown) return without;
  for (const bool calls : {true, false})
    for (float limit = without.choice.limit; limit > LEAST - 0.5f * STEP; limit -= STEP) {
      Draft draft =
          with_controls(input, measure, {limit, without.choice.grid, without.choice.crowded, true, calls});
      if (!draft.complete) continue;
      place_texts(draft);
      return draft;
    }
  return without;
}

}  // namespace

LayoutResult hud_layout(const LayoutInput& input, const LayoutMeasure& measure) {
  Draft draft = with_lesson(input, measure);
  place_respawn(draft);
  if (draft.out.tight) place_hint_and_objective(draft);
  place_version(draft);
  place_call_status(draft);
  for (std::size_t i = 0; i < HUD_PARTS; ++i)
    draft.out.parts.at(i).text_size = draft.font(static_cast<HudPart>(i)).size;
  return draft.out;
}

}  // namespace zrv
