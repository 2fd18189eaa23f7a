#include "client/hud/layout/hud_layout.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <utility>

#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

// False when the texts find no good place.
bool place_texts(Draft& draft) {
  if (draft.in.touch_active) place_view(draft);
  place_cover(draft);
  const bool caption = place_caption(draft);
  place_banner(draft);
  place_effects(draft);
  draft.free.take(draft.middle());
  if (!draft.out.tight) place_hint_and_objective(draft);
  return place_feed(draft) && caption;
}

Draft with_controls(const LayoutInput& input, const LayoutMeasure& measure, const Draft::Choice& choice) {
  Draft draft(input, measure, choice);
  const bool touch = input.touch_active;
  place_frame(draft);
  if (draft.packed()) {
    place_packed_controls(draft);
  } else {
    touch ? place_touch_controls(draft) : place_corners(draft);
    if (choice.calls) place_calls(draft);
  }
  if (choice.lesson) draft.need(place_practice_card(draft));
  if (touch && !choice.lesson) place_throwable(draft);
  if (!touch) place_call_hint(draft);
  return draft;
}

// How much a player would miss of all that small screens may have no room for.
float missed(const Draft& draft) {
  constexpr std::pair<HudPart, float> WORTH[] = {
      {HudPart::caption, 6.0f}, {HudPart::kill_feed, 4.0f}, {HudPart::effects, 3.0f}, {HudPart::banner, 3.0f},
      {HudPart::minimap, 2.0f}, {HudPart::view, 1.0f},      {HudPart::cover, 1.0f}};
  float lost = 0.0f;
  for (const auto& [part, worth] : WORTH)
    if (!draft.placed(part)) lost += worth;
  return lost;
}

struct Found {
  std::optional<Draft> draft;  // empty when there is no room for all buttons
  float lost = std::numeric_limits<float>::max();

  void become(Found&& other) {
    draft.emplace(std::move(*other.draft));
    lost = other.lost;
  }
};

Found tried(const LayoutInput& input, const LayoutMeasure& measure, const Draft::Choice& choice) {
  constexpr float ODD_PLACE = 2.0f;
  Found found{with_controls(input, measure, choice)};
  if (!found.draft->complete) return {};
  const bool good = place_texts(*found.draft);
  found.lost = missed(*found.draft) + (good ? 0.0f : ODD_PLACE);
  return found;
}

// How the buttons stand on a phone that is held sideways: all modes have them in the same places, as thumbs
// find them without the eyes.
Found lying_phone(const LayoutInput& input, const LayoutMeasure& measure) {
  using enum Arrangement;
  constexpr Draft::Choice BEST_FIRST[] = {{},
                                          {.arrangement = packed},
                                          {.arrangement = packed, .grid = true},
                                          {.arrangement = flat, .grid = true}};
  Found best;
  for (Draft::Choice choice : BEST_FIRST) {
    choice.zones = true;
    Found other = tried(input, measure, choice);
    if (other.lost < best.lost) best.become(std::move(other));
    if (best.lost == 0.0f) break;
  }
  if (ZrvModes::has_zones(input.mode)) return best;
  Draft::Choice choice = best.draft ? best.draft->choice : Draft::Choice{};
  choice.zones = false;
  return tried(input, measure, choice);
}

// Makes everything as large as the player wants it, or as it finds its place, and then the texts alone. It
// begins with the smallest, so that a slightly larger wish never moves a button far.
std::optional<Draft> grown(const LayoutInput& input, const LayoutMeasure& measure, Found best) {
  constexpr float STEP = 0.05f, HALF = 0.5f * STEP;
  Draft::Choice choice = best.draft ? best.draft->choice : Draft::Choice{};
  const auto offer = [&] {
    Found other = tried(input, measure, choice);
    const bool good = other.draft && other.lost <= best.lost;
    if (good) best.become(std::move(other));
    return good;
  };
  while (choice.buttons < input.hud_scale - HALF) {
    choice.buttons += STEP;
    choice.texts = std::max(1.0f, choice.buttons);
    if (!offer() && best.draft) break;
  }
  if (!best.draft) return {};
  choice = best.draft->choice;
  while (choice.texts < std::max(input.text_scale, input.hud_scale) - HALF) {
    choice.texts += STEP;
    offer();
  }
  return std::move(best.draft);
}

Draft largest(const LayoutInput& input, const LayoutMeasure& measure) {
  const bool lying = input.touch_active && input.size.x > input.size.y;
  if (auto found = grown(input, measure, lying ? lying_phone(input, measure) : tried(input, measure, {})))
    return std::move(*found);
  Draft scattered = with_controls(input, measure, {.arrangement = Arrangement::scattered});
  if (!scattered.complete) {
    Draft grid = with_controls(input, measure, {.arrangement = Arrangement::scattered, .grid = true});
    place_texts(grid);
    return grid;
  }
  place_texts(scattered);
  return scattered;
}

// The practice card takes the room of what its lesson has no use for, on small phones also that of the
// call-ins. Without room for the card there is none.
Draft with_lesson(const LayoutInput& input, const LayoutMeasure& measure) {
  Draft without = largest(input, measure);
  if (!input.parts[HudPart::practice_card].shown) return without;
  for (const bool calls : {true, false}) {
    Draft::Choice choice = without.choice;
    choice.lesson = true;
    choice.calls = calls;
    for (; choice.texts > 0.99f; choice.texts -= 0.1f) {
      Draft draft = with_controls(input, measure, choice);
      if (!draft.complete) continue;
      place_texts(draft);
      return draft;
    }
  }
  return without;
}

}  // namespace

std::string short_zone(std::string_view text) {
  constexpr std::string_view BETWEEN = " · ";
  const std::size_t line = std::min(text.find('\n'), text.size());
  const std::size_t name = text.find(BETWEEN);
  const std::size_t side = name < line ? text.find(BETWEEN, name + BETWEEN.size()) : line;
  return std::string(text.substr(0, std::min(side, line))) + std::string(text.substr(line));
}

LayoutResult hud_layout(const LayoutInput& input, const LayoutMeasure& measure) {
  Draft draft = with_lesson(input, measure);
  place_respawn(draft);
  if (draft.out.tight) place_hint_and_objective(draft);
  place_version(draft);
  place_call_status(draft);
  if (draft.packed()) place_in_gaps(draft);
  for (std::size_t i = 0; i < HUD_PARTS; ++i)
    draft.out.parts.at(i).text_size = draft.font(static_cast<HudPart>(i)).size;
  return draft.out;
}

}  // namespace zrv
