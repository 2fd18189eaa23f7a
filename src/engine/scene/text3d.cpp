#include "engine/scene/text3d.h"

#include <algorithm>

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

void keep_texts_apart(std::vector<WrittenText> texts) {
  std::ranges::sort(texts, {}, &WrittenText::order);
  for (auto one = texts.begin(); one != texts.end(); ++one)
    if (std::any_of(texts.begin(), one, [&](const WrittenText& before) {
          const Vec2f apart = glm::abs(before.at - one->at), room = before.half + one->half;
          return before.text->shown() && apart.x < room.x && apart.y < room.y;
        }))
      one->text->hide();
}

}  // namespace zrv
