#include <algorithm>
#include <cmath>

#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

using enum HudPart;

// What passes by may come closer to the crosshair than what stays.
FreeSpace room_around(const Draft& draft, float aim) {
  FreeSpace space(draft.safe, draft.gap);
  if (aim > 0.0f) space.take(Rect{(draft.in.size - aim) * 0.5f, Vec2f(aim)}.grown(-draft.gap));
  for (std::size_t i = 0; i < HUD_PARTS; ++i) {
    const auto part = static_cast<HudPart>(i);
    if (part != hit_marker && part != reload_ring && draft.placed(part)) space.take(draft.rect(part));
  }
  return space;
}

struct Sentence {
  HudPart part;
  std::string_view text;
  float most;           // width
  float least;          // size of its font
  float reach = 0.12f;  // parts of the screen that it may be moved by
  bool one_line = false;
};

// Puts a sentence in the middle, at that height, and in large letters if they fit.
bool place_sentence(Draft& draft, const FreeSpace& space, const Sentence& what, float top) {
  const Vec2f screen = draft.in.size, reach = what.reach * screen;
  float& size = draft.out.parts[what.part].text_size;
  for (size = std::max(what.least, draft.font(what.part).size); size >= what.least; size -= 2.0f)
    for (float width = what.most; width >= 110.0f; width *= 0.87f) {
      const Vec2f needed = draft.area(what.part, what.text, width);
      if (needed.x > width || (what.one_line && needed.y > draft.text_height(what.part))) break;
      const Vec2f wish{(screen.x - width) * 0.5f, top};
      const std::optional<Rect> found = space.nearest({width, needed.y}, wish);
      if (!found || glm::any(glm::greaterThan(glm::abs(found->at - wish), reach))) continue;
      draft.put(what.part, *found);
      return true;
    }
  size = 0.0f;
  return false;
}

}  // namespace

bool place_caption(Draft& draft) {
  constexpr std::string_view LONGEST =
      "B · Junction · Middle street · Stay inside for 5 seconds. Contested: progress holds.";
  const std::string& now = draft.text(caption);
  const float most =
      draft.out.compact ? draft.safe.size.x : std::min(0.5f * draft.in.size.x, 600.0f * draft.scale);
  Sentence sentence{caption, now.size() > LONGEST.size() ? now : LONGEST, most, 14.0f};
  const FreeSpace space = room_around(draft, 52.0f);
  const float below = 0.64f * draft.in.size.y, above = 0.3f * draft.in.size.y;
  if (place_sentence(draft, space, sentence, below) || place_sentence(draft, space, sentence, above))
    return true;
  sentence.least = 10.0f;
  sentence.reach = 1.0f;
  place_sentence(draft, space, sentence, below);
  return false;
}

void place_banner(Draft& draft) {
  constexpr float PUNCH = 1.25f;  // it comes in larger
  const Vec2f screen = draft.in.size;
  const FreeSpace space = room_around(draft, 52.0f);
  const float height = std::max(34.0f, 0.12f * draft.safe.size.y);
  for (float width = std::min(0.7f * draft.safe.size.x, 700.0f); width >= 120.0f; width *= 0.85f) {
    const std::optional<Rect> found =
        space.nearest({width, height}, {(screen.x - width) * 0.5f, 0.33f * screen.y});
    if (!found || std::abs(found->centre().x - screen.x * 0.5f) > 0.05f * screen.x) continue;
    const Vec2f size = found->size / PUNCH;
    draft.put(banner, {found->centre() - size * 0.5f, size});
    return;
  }
}

// When the player is down, nobody aims.
void place_respawn(Draft& draft) {
  constexpr std::string_view LONGEST = "DROPPED · BACK IN 0";
  Sentence sentence{respawn, LONGEST, draft.width(respawn, LONGEST), 14.0f};
  // In the middle he sees who dropped him, where there is room for both.
  for (const float aim : {140.0f, 90.0f, 60.0f, 0.0f})
    for (const bool one_line : {true, false}) {
      sentence.one_line = one_line;
      if (place_sentence(draft, room_around(draft, aim), sentence, 0.5f * draft.in.size.y + 0.5f * aim))
        return;
    }
}

}  // namespace zrv
