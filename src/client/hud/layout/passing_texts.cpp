#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "client/hud/layout/layout_steps.h"

namespace zrv {
namespace {

using enum HudPart;

constexpr float RELOAD = 76.0f;  // the ring around the crosshair while the gun is loaded
constexpr float AIM = 52.0f;     // what passes by may come closer to the crosshair than what stays
constexpr Vec2f LEAST_SENTENCE{110.0f, LEAST_TEXT};

// A sentence that stands in the middle.
class Sentence {
 public:
  Sentence(Draft& draft, HudPart part, std::string_view text, float most)
      : draft_(draft), part_(part), text_(text), most_(most), font_(draft.font(part)), width_(most) {}

  struct Wish {
    float top;
    float least = 14.0f;  // size of its letters
    float reach = 0.12f;  // parts of the screen that it may be moved by
    bool one_line = false;
  };
  // Places it in large letters if they fit.
  bool place(const FreeSpace& space, const Wish& wish) {
    for (std::size_t i = 0; const Form* form = find_form(i, wish.least); ++i)
      if ((form->one_line || !wish.one_line) && place(space, wish, *form)) return true;
    return false;
  }

 private:
  struct Form {
    float letters;  // size of its font
    Vec2f size;
    bool one_line;
  };

  // Null after the last one with letters of that size. Each is measured when it is first asked for.
  const Form* find_form(std::size_t index, float least) {
    while (index >= forms_.size() && font_.size >= least) measure_next();
    return index < forms_.size() && forms_[index].letters >= least ? &forms_[index] : nullptr;
  }

  void measure_next() {
    const Vec2f needed = draft_.area(font_, text_, width_);
    const bool fits = needed.x <= width_;
    if (fits) forms_.push_back({font_.size, {width_, needed.y}, needed.y <= draft_.text_height(font_)});
    width_ *= 0.87f;
    if (fits && width_ >= LEAST_SENTENCE.x) return;
    font_ = font_.sized(font_.size - 2.0f);
    width_ = most_;
  }

  bool place(const FreeSpace& space, const Wish& wish, const Form& form) {
    const Vec2f screen = draft_.in.size, at{(screen.x - form.size.x) * 0.5f, wish.top};
    const std::optional<Rect> found = space.nearest(form.size, at);
    if (!found || glm::any(glm::greaterThan(glm::abs(found->at - at), wish.reach * screen))) return false;
    draft_.out.parts[part_].text_size = form.letters;
    draft_.put(part_, *found);
    return true;
  }

  Draft& draft_;
  HudPart part_;
  std::string_view text_;
  float most_;               // width
  std::vector<Form> forms_;  // large letters before small ones, of each size long lines before short ones
  Font font_;                // of the next form
  float width_;
};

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
  Sentence sentence(draft, caption, now.size() > LONGEST.size() ? now : LONGEST, most);
  const float below = 0.64f * draft.in.size.y, above = 0.3f * draft.in.size.y;
  FreeSpace space = draft.room_around(RELOAD, LEAST_SENTENCE);
  const auto place = [&](float least, float reach = 0.12f) {
    return sentence.place(space, {below, least, reach}) ||
           (!draft.packed() && sentence.place(space, {above, least, reach}));
  };
  bool good = place(14.0f) || place(12.0f);
  if (!good) {
    space = draft.room_around(AIM, LEAST_SENTENCE);
    good = place(14.0f) || place(draft.packed() ? 10.0f : 12.0f);
  }
  if (!good && !place(10.0f, 1.0f)) return false;
  enlarge_caption(draft);
  return good;
}

void place_banner(Draft& draft) {
  constexpr float PUNCH = 1.25f;  // it comes in larger
  const Vec2f screen = draft.in.size;
  const float height = draft.packed() ? LEAST_NEWS : std::max(34.0f, 0.12f * draft.safe.size.y);
  const float most = draft.packed() ? 240.0f : std::min(0.7f * draft.safe.size.x, 700.0f);
  const float least = draft.packed() ? 200.0f : 120.0f;
  const FreeSpace space = draft.room_around(AIM, {least, height});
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
  Sentence sentence(draft, respawn, LONGEST, draft.width(respawn, LONGEST));
  // In the middle he sees who dropped him, where there is room for both.
  for (const bool now : {false, true})
    for (const float aim : {140.0f, 90.0f, 60.0f, 0.0f}) {
      const FreeSpace space = draft.room_around(aim, LEAST_SENTENCE, now);
      for (const bool one_line : {true, false})
        if (sentence.place(space, {.top = 0.5f * (draft.in.size.y + aim), .one_line = one_line})) return;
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
    FreeSpace space = draft.room_around(down ? 0.0f : draft.aim(), Vec2f(LEAST_TEXT), true);
    if (part == kill_feed && !down) space.take(draft.middle());
    if (const auto found = space.roomiest(least, most, draft.in.size * 0.5f)) draft.put(part, *found);
  }
}

}  // namespace zrv
