#include <algorithm>
#include <cmath>
#include <utility>

#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

using enum HudPart;

constexpr float RELOAD = 76.0f;  // the ring around the crosshair while the gun is loaded
constexpr float AIM = 52.0f;     // what passes by may come closer to the crosshair than what stays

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

// Long captions decide how small the letters are; a short one gets larger letters in the same place.
void enlarge_caption(Draft& draft) {
  constexpr float READABLE = 14.0f;
  const Vec2f room = draft.rect(caption).size;
  for (float& size = draft.out.parts[caption].text_size; size < READABLE;) {
    ++size;
    const Vec2f needed = draft.area(caption, draft.text(caption), room.x);
    if (needed.x <= room.x && needed.y <= room.y) continue;
    --size;
    return;
  }
}

}  // namespace

bool place_caption(Draft& draft) {
  constexpr std::string_view LONGEST =
      "B · Skybridge · Over the street · Stay inside for 5 seconds. Contested: progress holds.";
  const std::string& now = draft.text(caption);
  const float most =
      draft.out.compact ? draft.safe.size.x : std::min(0.5f * draft.in.size.x, 600.0f * draft.scale);
  Sentence sentence{caption, now.size() > LONGEST.size() ? now : LONGEST, most, 14.0f};
  const float below = 0.64f * draft.in.size.y, above = 0.3f * draft.in.size.y;
  const auto place = [&](float middle_free, float least) {
    const FreeSpace space = draft.room_around(middle_free);
    sentence.least = least;
    return place_sentence(draft, space, sentence, below) ||
           (!draft.packed() && place_sentence(draft, space, sentence, above));
  };
  const bool good = place(RELOAD, 14.0f) || place(RELOAD, 12.0f) || place(AIM, 14.0f) ||
                    place(AIM, draft.packed() ? 10.0f : 12.0f);
  if (!good) {
    sentence.reach = 1.0f;
    if (!place(AIM, 10.0f)) return false;
  }
  enlarge_caption(draft);
  return good;
}

void place_banner(Draft& draft) {
  constexpr float PUNCH = 1.25f;  // it comes in larger
  const Vec2f screen = draft.in.size;
  const FreeSpace space = draft.room_around(AIM);
  const float height = draft.packed() ? LEAST_NEWS : std::max(34.0f, 0.12f * draft.safe.size.y);
  const float most = draft.packed() ? 240.0f : std::min(0.7f * draft.safe.size.x, 700.0f);
  const float least = draft.packed() ? 200.0f : 120.0f;
  for (float width = most; width >= least; width *= 0.85f) {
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
  for (const bool now : {false, true})
    for (const float aim : {140.0f, 90.0f, 60.0f, 0.0f})
      for (const bool one_line : {true, false}) {
        sentence.one_line = one_line;
        if (place_sentence(draft, draft.room_around(aim, now), sentence, 0.5f * draft.in.size.y + 0.5f * aim))
          return;
      }
}

void place_in_gaps(Draft& draft) {
  struct Passing {
    HudPart part;
    Vec2f least, most;
  };
  const bool down = draft.in.parts[respawn].shown;
  const Vec2f words{draft.width(effects, draft.text(effects)), draft.text_height(effects)};
  const float lane = 0.5f * draft.safe.size.x;
  for (const auto& [part, least, most] :
       {Passing{kill_feed, {104.0f, LEAST_NEWS}, {lane, 60.0f}},
        Passing{banner, {120.0f, LEAST_NEWS}, {lane, 40.0f}}, Passing{effects, words, words}}) {
    if (draft.placed(part) || !draft.in.parts[part].shown) continue;
    FreeSpace space = draft.room_around(down ? 0.0f : draft.aim(), true);
    if (part == kill_feed && !down) space.take(draft.middle());
    if (const auto found = space.roomiest(least, most, draft.in.size * 0.5f)) draft.put(part, *found);
  }
}

}  // namespace zrv
