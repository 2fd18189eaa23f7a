#include "engine/render/text_shapes.h"

#include "engine/text/letters.h"

namespace zrv {

constexpr int KEPT_FRAMES = 120;

const TextShape& TextShapes::of(const Text3D& text) {
  const auto [at, is_new] = entries_.try_emplace(&text);
  Entry& entry = at->second;
  if (is_new || entry.text != text.text || entry.font != text.font || entry.width != text.width)
    entry = {text.text, text.font, text.width, set(text)};
  entry.idle = 0;
  return entry.shape;
}

void TextShapes::drop_unused() {
  for (auto& entry : entries_) ++entry.second.idle;
  std::erase_if(entries_, [](const auto& entry) { return entry.second.idle > KEPT_FRAMES; });
}

TextShape TextShapes::set(const Text3D& text) const {
  const std::vector<TextLine> lines =
      fonts_.lines(text.font, text.text, text.width, text.width > 0.0f ? Wrap::words : Wrap::none);
  const float line_height = fonts_.line_height(text.font);
  const float scale = text.font.size / Fonts::FIELD_SIZE;
  TextShape shape;
  Vec2f pen{0.0f, line_height * 0.5f * static_cast<float>(lines.size()) - fonts_.ascent(text.font)};
  for (const TextLine& line : lines) {
    pen.x = -line.width * 0.5f;
    for (std::size_t at = 0; at < line.text.size();) {
      const Glyph* glyph = fonts_.field(text.font, next_letter(line.text, at));
      if (!glyph) continue;
      const Vec2f size = glyph->region.size * scale;
      const Vec2f corner = pen + Vec2f(glyph->offset.x, -glyph->offset.y) * scale;
      if (size.x > 0.0f)
        shape.letters.push_back(
            {corner + Vec2f(size.x, -size.y) * 0.5f, size, glyph->region.at, glyph->region.size});
      pen.x += glyph->advance * scale;
    }
    pen.y -= line_height;
  }
  const Vec2f atlas(fonts_.field_atlas()->width(), fonts_.field_atlas()->height());
  for (TextShape::Letter& letter : shape.letters) {
    letter.place /= atlas;
    letter.extent /= atlas;
    shape.box.add(Vec3f(letter.middle - letter.size * 0.5f, 0.0f));
    shape.box.add(Vec3f(letter.middle + letter.size * 0.5f, 0.0f));
  }
  return shape;
}

}  // namespace zrv
