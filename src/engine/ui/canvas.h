// Records what a control looks like. The recording is kept and shown again until the control asks to be
// drawn anew; place, size, fading and clipping are applied when the frame is put together.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <numbers>
#include <span>
#include <string_view>
#include <vector>

#include "engine/color.h"
#include "engine/rect.h"
#include "engine/resources/texture.h"
#include "engine/text/fonts.h"
#include "engine/ui/style_box.h"

namespace zrv {

struct CanvasVertex {
  Vec2f position;
  Vec2f uv;             // in pixels of the letters' atlas, else in parts of the picture
  std::uint32_t color;  // RGBA, red in the lowest byte
};

// Triangles that share a texture.
struct CanvasRun {
  TexturePtr texture;       // null: the letters' atlas, which also serves plain colours
  std::uint32_t first = 0;  // of the indices
  std::uint32_t count = 0;
};

struct Drawing {
  std::vector<CanvasVertex> vertices;
  std::vector<std::uint32_t> indices;
  std::vector<CanvasRun> runs;

  void clear() {
    vertices.clear();
    indices.clear();
    runs.clear();
  }
};

// `fill` takes all the room there is; for texts it is `start`.
enum class Align : std::uint8_t { fill, start, centre, end };
// How much of the spare room lies before it.
constexpr float spare_before(Align align) {
  return align == Align::centre ? 0.5f : align == Align::end ? 1.0f : 0.0f;
}

// Coordinates are the control's own. Angles grow clockwise from the right; UPWARDS is where clocks begin.
// Widths lie half on each side of their line. Edges are smooth.
class Canvas {
 public:
  static constexpr float UPWARDS = -std::numbers::pi_v<float> / 2.0f;
  static constexpr float WHOLE_TURN = 2.0f * std::numbers::pi_v<float>;

  // `scale` is pixels a unit: edges are feathered over one pixel, letters are made at their size in pixels.
  Canvas(Drawing& drawing, const Fonts& fonts, float scale);

  void rect(const Rect& area, const Color& color);
  void rect_outline(const Rect& area, const Color& color, float width);
  void box(const StyleBox& style, const Rect& area);
  void line(const Vec2f& from, const Vec2f& to, const Color& color, float width);
  void polyline(std::span<const Vec2f> points, const Color& color, float width, bool closed = false);
  void disc(const Vec2f& centre, float radius, const Color& color);
  void ring(const Vec2f& centre, float radius, const Color& color, float width);
  void arc(const Vec2f& centre, float radius, float start, float end, const Color& color, float width);
  // Fills any polygon that does not cross itself.
  void polygon(std::span<const Vec2f> points, const Color& color);
  // Draws a picture, or the `region` of it, which is in parts of the picture.
  void picture(const TexturePtr& texture, const Rect& area, const Color& tint = {},
               const Rect& region = {{0.0f, 0.0f}, {1.0f, 1.0f}});

  // Writes one line, from a point on its baseline, or around or before it.
  void text(const Vec2f& baseline, std::string_view text, const Font& font, const Color& color,
            const Outline& outline = {}, Align align = Align::start);

  const Fonts& fonts() const { return fonts_; }
  float scale() const { return scale_; }

 private:
  // Adds a row of points in one colour; the answer is the first one's index.
  std::uint32_t add(std::span<const Vec2f> points, const Color& color);
  void fill(std::initializer_list<std::uint32_t> triangles, const TexturePtr& texture = nullptr);
  void quad(const Rect& area, const Rect& uv, std::uint32_t color, const TexturePtr& texture = nullptr);
  // Fills the band between two rows of `count` points.
  void band(std::uint32_t from, std::uint32_t to, std::size_t count, bool closed);
  void convex(std::span<const Vec2f> outline, const Color& color);
  void letters(Vec2f pen, std::string_view text, const Font& font, const Color& color, float outline);

  Drawing& drawing_;
  const Fonts& fonts_;
  float scale_;
};

}  // namespace zrv
