// Faces, what a text measures in them, and the picture that holds their letters.
#pragma once

#include <cmath>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/color.h"
#include "engine/rect.h"
#include "engine/resources/texture.h"

namespace zrv {

class Resources;

enum class Face : std::uint8_t { text, display };

// How a text is set. A value: compare and copy it freely.
struct Font {
  Face face = Face::text;
  float size = 18.0f;  // canvas units
  float line = 0.0f;   // from one baseline to the next; 0: as the face has it
  bool bold = false;
  bool italic = false;

  // The same face in another size, with lines as the face has them.
  Font sized(float other) const { return {.face = face, .size = other, .bold = bold, .italic = italic}; }
  // The font with everything larger, in whole units.
  Font scaled(float by) const { return {face, std::round(size * by), std::round(line * by), bold, italic}; }
  bool operator==(const Font&) const = default;
};

// A rim behind the letters, written with a pen of that width.
struct Outline {
  Color color{0.0f, 0.0f, 0.0f, 0.85f};
  float width = 0.0f;
};

enum class Wrap : std::uint8_t {
  none,
  words,
  smart,  // also inside a word that is longer than a line
};

struct TextLine {
  std::string_view text;  // into the text that was laid out
  float width = 0.0f;
};

// One letter in the atlas, at a size in pixels.
struct Glyph {
  Rect region;           // of the atlas, in pixels
  Vec2f offset{0.0f};    // from the pen on the baseline to the top left corner, in pixels
  float advance = 0.0f;  // in pixels
};

class Fonts {
 public:
  // Reads the faces of UI/Fonts. What is missing is logged, and measured and drawn as nothing.
  explicit Fonts(const Resources& files);
  ~Fonts();

  // Measures of the text face alone: a symbol from another face never pushes lines apart.
  float ascent(const Font& font) const;  // from the top of a line to its baseline
  float line_height(const Font& font) const;
  // The width of the widest line.
  float width(const Font& font, std::string_view text) const;
  // Lines of at most that width; line feeds always break.
  std::vector<TextLine> lines(const Font& font, std::string_view text, float width, Wrap wrap) const;
  // The text, or as much of it as fits with "…" at its end.
  std::string shortened(const Font& font, std::string_view text, float width) const;

  // A letter as it is drawn: `scale` is pixels a unit. With an outline it is the letter written with a pen of
  // that width in units, to lie behind it. `part` is how far into a pixel it begins. Null for what no face
  // has; the next call may end the answer's life.
  const Glyph* glyph(const Font& font, char32_t letter, float scale, float outline, float part = 0.0f) const;
  // At how many parts of a pixel letters can begin. Small ones would else be blurred, or dance.
  static int places(float pixel_size) { return pixel_size <= 32.0f ? 4 : 1; }
  // The picture of all letters. It fills as they are asked for, so take it when the drawings are done. Its
  // first pixels are white.
  const TexturePtr& atlas() const;
  // Rises when the atlas was full and began anew: what was drawn before must be drawn again.
  int atlas_generation() const;

  // Paints a line into an opaque picture, for those that are made without a graphics device. Sizes are
  // pixels.
  void write(Image& picture, const Vec2f& baseline, std::string_view text, const Font& font,
             const Color& color) const;

  // Letters for text that is seen from any distance: not their picture but how far each pixel lies from the
  // letter's edge. 0.5 is the edge, 1 lies FIELD_REACH pixels inside, 0 as far outside.
  static constexpr float FIELD_SIZE = 64.0f;  // pixels to the font's size
  static constexpr float FIELD_REACH = 16.0f;
  const Glyph* field(const Font& font, char32_t letter) const;
  const TexturePtr& field_atlas() const;

 private:
  struct Library;
  std::unique_ptr<Library> library_;
};

}  // namespace zrv
