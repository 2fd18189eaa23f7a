#include "assets/paint/canvas.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <algorithm>
#include <cassert>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

namespace zrv::assets {

Area disc(glm::vec2 middle, float radius) {
  return {[=](glm::vec2 p) { return glm::distance(p, middle) <= radius; }, middle - radius, middle + radius};
}

Area panel(glm::vec2 from, glm::vec2 to, float round) {
  const glm::vec2 middle = (from + to) * 0.5f, half = (to - from) * 0.5f - round;
  return {
      [=](glm::vec2 p) { return glm::length(glm::max(glm::abs(p - middle) - half, 0.0f)) <= round + 1e-4f; },
      from, to};
}

namespace {

Area around(const std::vector<glm::vec2>& points, float reach) {
  Area area{{}, points[0], points[0]};
  for (const glm::vec2 p : points) {
    area.low = glm::min(area.low, p - reach);
    area.high = glm::max(area.high, p + reach);
  }
  return area;
}

}  // namespace

Area polygon(std::vector<glm::vec2> corners) {
  Area area = around(corners, 0);
  area.inside = [c = std::move(corners)](glm::vec2 p) {
    bool in = false;
    for (std::size_t i = 0, j = c.size() - 1; i < c.size(); j = i++)
      if ((c[i].y > p.y) != (c[j].y > p.y) &&
          p.x < (c[j].x - c[i].x) * (p.y - c[i].y) / (c[j].y - c[i].y) + c[i].x)
        in = !in;
    return in;
  };
  return area;
}

Area line(std::vector<glm::vec2> points, float width) {
  Area area = around(points, width / 2);
  area.inside = [points = std::move(points), width](glm::vec2 p) {
    for (std::size_t i = 0; i + 1 < points.size(); i++) {
      const glm::vec2 along = points[i + 1] - points[i];
      const float t =
          std::clamp(glm::dot(p - points[i], along) / std::max(glm::dot(along, along), 1e-6f), 0.0f, 1.0f);
      if (glm::distance(p, points[i] + along * t) <= width / 2) return true;
    }
    return false;
  };
  return area;
}

Area both(const Area& a, const Area& b) {
  return {[a, b](glm::vec2 p) { return a.inside(p) && b.inside(p); }, glm::max(a.low, b.low),
          glm::min(a.high, b.high)};
}

Area without(const Area& a, const Area& b) {
  return {[a, b](glm::vec2 p) { return a.inside(p) && !b.inside(p); }, a.low, a.high};
}

namespace {

void lay(Image& image, int x, int y, glm::vec4 colour, float cover) {
  if (x < 0 || y < 0 || x >= image.width || y >= image.height || cover <= 0) return;
  const glm::vec4 under = image.get(x, y);
  const float over = colour.a * cover, alpha = over + under.a * (1 - over);
  const glm::vec3 mixed =
      (glm::vec3(colour) * over + glm::vec3(under) * under.a * (1 - over)) / std::max(alpha, 1e-6f);
  image.set(x, y, {mixed, alpha});
}

}  // namespace

void fill(Image& image, const Area& area, glm::vec4 colour) {
  constexpr int STEPS = 4;
  const glm::ivec2 from = glm::max(glm::ivec2(glm::floor(area.low)), 0);
  const glm::ivec2 to = glm::min(glm::ivec2(glm::ceil(area.high)), {image.width, image.height});
  for (int y = from.y; y < to.y; y++)
    for (int x = from.x; x < to.x; x++) {
      int hits = 0;
      for (int s = 0; s < STEPS * STEPS; s++)
        hits += area.inside(
            {float(x) + (float(s % STEPS) + 0.5f) / STEPS, float(y) + (float(s / STEPS) + 0.5f) / STEPS});
      lay(image, x, y, colour, float(hits) / (STEPS * STEPS));
    }
}

struct Lettering::Face {
  FT_Library library = nullptr;
  FT_Face face = nullptr;

  // Sets the size at which capitals are `capital` pixels high.
  void size(float capital) const {
    FT_Set_Char_Size(face, 0, 6400, 72, 72);
    FT_Load_Char(face, 'H', FT_LOAD_NO_HINTING);
    const float high = float(face->glyph->metrics.horiBearingY) / 64;
    FT_Set_Char_Size(face, 0, FT_F26Dot6(6400 * capital / high), 72, 72);
  }
};

Lettering::Lettering() : face_(std::make_unique<Face>()) {
  [[maybe_unused]] const bool open =
      !FT_Init_FreeType(&face_->library) && !FT_New_Face(face_->library, ZRV_DISPLAY_FONT, 0, &face_->face);
  assert(open);
}

Lettering::~Lettering() {
  FT_Done_Face(face_->face);
  FT_Done_FreeType(face_->library);
}

float Lettering::width(std::string_view text, float capital) const {
  face_->size(capital);
  float wide = 0;
  for (const char c : text) {
    FT_Load_Char(face_->face, FT_ULong(c), FT_LOAD_NO_HINTING);
    wide += float(face_->face->glyph->advance.x) / 64;
  }
  return wide;
}

void Lettering::write(Image& image, std::string_view text, glm::vec2 at, float capital,
                      glm::vec4 colour) const {
  float x = at.x - width(text, capital) / 2;
  const float base = at.y + capital / 2;
  for (const char c : text) {
    FT_Load_Char(face_->face, FT_ULong(c), FT_LOAD_RENDER | FT_LOAD_NO_HINTING);
    const FT_GlyphSlot glyph = face_->face->glyph;
    const FT_Bitmap& map = glyph->bitmap;
    for (int row = 0; row < int(map.rows); row++)
      for (int column = 0; column < int(map.width); column++)
        lay(image, int(std::lround(x)) + glyph->bitmap_left + column,
            int(std::lround(base)) - glyph->bitmap_top + row, colour,
            float(map.buffer[row * map.pitch + column]) / 255);
    x += float(glyph->advance.x) / 64;
  }
}

}  // namespace zrv::assets
