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

}  // namespace zrv
