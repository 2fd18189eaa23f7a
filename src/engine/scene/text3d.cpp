#include "engine/scene/text3d.h"

#include <algorithm>
#include <tuple>

#include "engine/text/letters.h"

namespace zrv {

Box3 Text3D::bounds() const {
  constexpr float LETTER = 0.55f, LINE = 1.36f;  // of the font's size
  float widest = 0.0f, line = 0.0f, lines = 1.0f;
  for (std::size_t at = 0; at < text.size();) {
    const bool ends = next_letter(text, at) == '\n';
    line = ends ? 0.0f : line + LETTER * font.size;
    if (ends || (width > 0.0f && line > width)) ++lines, line = 0.0f;
    widest = std::max(widest, line);
  }
  const Vec2f half = Vec2f(widest, lines * LINE * font.size) * pixel_size * 0.5f;
  return {Vec3f(-half, 0.0f), Vec3f(half, 0.0f)};
}

void keep_texts_apart(std::vector<WrittenText>& texts, const std::vector<Rect>& covered, float aspect) {
  constexpr float HIDES = 0.7f;  // smaller letters leave the others readable
  const Vec2f picture(aspect, 1.0f);
  std::ranges::sort(texts, {}, [&](const WrittenText& one) {
    return std::tuple(one.text->gives_way, -one.text->priority, one.text->depth_test,
                      glm::distance(one.place.centre(), picture * 0.5f) / one.line);
  });
  // A text is gone when it touches the other, and whole when half a line lies between them.
  const auto apart = [](const WrittenText& one, const Rect& other) {
    const Vec2f shared = one.place.grown(0.5f * one.line).meet(other).size;
    return 1.0f - std::clamp(std::min(shared.x, shared.y) / (0.5f * one.line), 0.0f, 1.0f);
  };
  for (auto one = texts.begin(); one != texts.end(); ++one) {
    if (!one->text->gives_way) continue;
    for (const Rect& place : covered)
      one->seen = std::min(one->seen, apart(*one, {place.at * picture, place.size * picture}));
    for (auto before = texts.begin(); before != one; ++before)
      if (before->line > HIDES * one->line)
        one->seen = std::min(one->seen, 1.0f - before->seen * (1.0f - apart(*one, before->place)));
  }
}

}  // namespace zrv
