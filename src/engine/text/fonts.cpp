/*
 * Turns letters from font files into pictures with FreeType, packs them into two atlas textures,
 * and measures and breaks texts. Widths need only Library::letter, whose advances hold for size 1
 * and are multiplied by the font's size. Drawing goes from glyph through make, draw and outline_of
 * into the letter sheet, or from field through make_field and distance_field into the field sheet;
 * write paints straight into an image. Const methods still fill the caches of the one Library they
 * share. When the letter sheet is full, it and its glyph cache start over and the generation
 * rises.
 */
#include "engine/text/fonts.h"

#include <ft2build.h>

#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <optional>
#include <tuple>

#include "base/log.h"
#include "base/resources.h"
#include "engine/text/distance_field.h"
#include "engine/text/letters.h"

namespace zrv {

namespace {

constexpr int ATLAS_SIZE = 2048;
constexpr int FIELD_ATLAS_HEIGHT = 1024;
constexpr int WHITE = 4;  // pixels a side, so that no neighbour bleeds into the middle
constexpr int PADDING = 1;
constexpr float FIXED = 64.0f;  // FreeType counts in parts of a pixel
constexpr double SLANT = 0.2;   // there is no italic file: the upright face leans

// The files in the order in which a letter is looked for, after the face that was asked for.
constexpr std::array<const char*, 5> FILES{"UI/Fonts/NotoSans.ttf", "UI/Fonts/NotoSans-Bold.ttf",
                                           "UI/Fonts/Anton-Regular.ttf", "UI/Fonts/NotoSansSymbols.ttf",
                                           "UI/Fonts/NotoSansSymbols2.ttf"};
// Places in FILES, so both must change together. No Font can ask for the faces from FIRST_FALLBACK
// on.
enum FileIndex : std::size_t { REGULAR, BOLD, DISPLAY, FIRST_FALLBACK };

std::size_t file_of(const Font& font) {
  return font.face == Face::display ? DISPLAY : font.bold ? BOLD : REGULAR;
}

// A picture that fills with letters, row by row.
class Sheet {
 public:
  Sheet(int width, int height, bool mipmaps)
      : texture_(std::make_shared<Texture>(Image(), Texture::Options{.mipmaps = mipmaps}, "letters")) {
    texture_->set_image(Image(width, height, 1));
  }

  // Takes a letter in, and tells where it stands; nothing when the sheet is full.
  std::optional<Rect> keep(const Image& letter) {
    const std::optional<Vec2i> at = place(letter.width, letter.height);
    if (!at) return std::nullopt;
    texture_->set_part(letter, *at);
    return Rect{Vec2f(*at), Vec2f(letter.width, letter.height)};
  }
  void add_white() {
    Image white(WHITE, WHITE, 1);
    std::ranges::fill(white.pixels, std::uint8_t{255});
    keep(white);
  }
  // The white goes in first so that it lands on the first pixels. Regions handed out before lose
  // their meaning, so the caller must forget them too.
  void clear() {
    pen_ = Vec2i(0);
    row_ = 0;
    add_white();
  }
  const TexturePtr& texture() const { return texture_; }

 private:
  // Letters stand side by side, and a new row begins under the tallest of the last one. With the
  // pen at 2030 in a sheet 2048 wide, a letter of 20 would end at 2051 with its padding, so it
  // opens the next row.
  std::optional<Vec2i> place(int width, int height) {
    if (pen_.x + width + PADDING > texture_->width()) pen_ = {0, pen_.y + row_ + PADDING}, row_ = 0;
    if (pen_.y + height + PADDING > texture_->height()) return std::nullopt;
    const Vec2i at = pen_;
    pen_.x += width + PADDING;
    row_ = std::max(row_, height);
    return at;
  }

  TexturePtr texture_;
  Vec2i pen_{0};
  int row_ = 0;
};

}  // namespace

// FreeType's state and all caches. What was not found or could not be drawn is remembered as well,
// so its search is not repeated.
struct Fonts::Library {
  struct FaceFile {
    std::string bytes;  // FreeType reads from them as long as the face lives
    FT_Face face = nullptr;
  };
  // A letter that no file has keeps the null face and advances by 0, so it takes no room.
  struct Letter {
    FT_Face face = nullptr;
    FT_UInt index = 0;
    float advance = 0.0f;  // at size 1
  };
  using GlyphKey = std::tuple<std::size_t, char32_t, int, int, int, bool>;

  FT_Library freetype = nullptr;
  std::array<FaceFile, FILES.size()> files;
  // By the file that is asked first. Most letters are ASCII, and every text is measured letter by letter.
  std::array<std::array<std::optional<Letter>, 128>, FILES.size()> ascii;
  std::map<std::pair<std::size_t, char32_t>, std::optional<Letter>> letters;
  std::map<GlyphKey, std::optional<Glyph>> glyphs;
  // The key has no size, since one field serves them all. Entries are never removed, so pointers
  // to them stay good.
  std::map<std::tuple<std::size_t, char32_t, bool>, std::optional<Glyph>> fields;
  Sheet sheet{ATLAS_SIZE, ATLAS_SIZE, false};
  int generation = 0;
  Sheet field_sheet{ATLAS_SIZE, FIELD_ATLAS_HEIGHT, true};

  explicit Library(const Resources& resources) {
    FT_Init_FreeType(&freetype);
    for (std::size_t i = 0; i < FILES.size(); ++i) open(files[i], FILES[i], resources);
    sheet.add_white();
  }
  // Closes the faces too. The bytes they read from are members and go only after this body has
  // run.
  ~Library() { FT_Done_FreeType(freetype); }

  void open(FaceFile& file, const char* path, const Resources& resources) {
    file.bytes = resources.read(path).value_or("");
    const auto* start = reinterpret_cast<const FT_Byte*>(file.bytes.data());
    if (FT_New_Memory_Face(freetype, start, static_cast<FT_Long>(file.bytes.size()), 0, &file.face) != 0) {
      file.face = nullptr;
      log_error(std::string("Missing or damaged font ") + path);
    }
  }

  const Letter& letter(std::size_t file, char32_t code) {
    std::optional<Letter>& known = code < ascii[file].size() ? ascii[file][code] : letters[{file, code}];
    if (!known) known = look_up(file, code);
    return *known;
  }

  Letter look_up(std::size_t file, char32_t code) const {
    // Goes from the asked file straight to the fallbacks: BOLD tries 1, 3 and 4, and never borrows
    // from REGULAR or DISPLAY.
    for (std::size_t i = file; i < files.size(); i = i < FIRST_FALLBACK ? FIRST_FALLBACK : i + 1) {
      const FT_Face face = files[i].face;
      const FT_UInt index = face ? FT_Get_Char_Index(face, code) : 0;
      // Unscaled, the advance comes in the face's own units, whatever size was set last: 600 of
      // 1000 units give 0.6, which is 10.8 at size 18.
      if (index == 0 || FT_Load_Glyph(face, index, FT_LOAD_NO_SCALE) != 0) continue;
      return {face, index, static_cast<float>(face->glyph->metrics.horiAdvance) / face->units_per_EM};
    }
    return {};
  }

  struct Drawn {
    Image mask;
    Vec2f offset{0.0f};  // as of a Glyph
  };
  struct Pen {
    float pixel_size;
    float outline = 0.0f;  // width in pixels
    float part = 0.0f;
    bool italic = false;
  };
  std::optional<Drawn> draw(const Letter& letter, const Pen& pen) const;
  FT_Glyph outline_of(const Letter& letter, const Pen& pen) const;

  std::optional<Glyph> make(const Letter& letter, const Pen& pen);
  std::optional<Glyph> make_field(const Font& font, char32_t code);
};

// Gives nothing when no face has the letter, when drawing fails, or when it is too tall even for a
// sheet begun anew. The advance comes from the same unhinted metrics that Fonts::width adds up.
std::optional<Glyph> Fonts::Library::make(const Letter& letter, const Pen& pen) {
  const auto drawn = letter.face ? draw(letter, pen) : std::nullopt;
  if (!drawn) return std::nullopt;
  std::optional<Rect> region = sheet.keep(drawn->mask);
  if (!region) {
    // The atlas begins anew: many sizes have passed by, as when a window is dragged larger. What is in use
    // comes back by itself.
    ++generation;
    glyphs.clear();
    sheet.clear();
    region = sheet.keep(drawn->mask);
  }
  if (!region) return std::nullopt;
  return Glyph{*region, drawn->offset, letter.advance * pen.pixel_size};
}

// The field reaches FIELD_REACH pixels past the letter on each side, so the offset moves up and
// left as much: a mask of 40 by 50 at (2, -45) becomes 72 by 82 at (-14, -61). This sheet is never
// emptied; once it is full, a letter that finds no place gets nothing.
std::optional<Glyph> Fonts::Library::make_field(const Font& font, char32_t code) {
  const Letter& known = letter(file_of(font), code);
  const auto drawn =
      known.face ? draw(known, {.pixel_size = FIELD_SIZE, .italic = font.italic}) : std::nullopt;
  if (!drawn) return std::nullopt;
  Glyph glyph{.advance = known.advance * FIELD_SIZE};
  if (drawn->mask.empty()) return glyph;  // a blank
  const auto region = field_sheet.keep(distance_field(drawn->mask, static_cast<int>(FIELD_REACH)));
  if (!region) return std::nullopt;
  glyph.region = *region;
  glyph.offset = drawn->offset - FIELD_REACH;
  return glyph;
}

// Gives a copy of the outline that outlasts the next load into the face; the caller releases it
// with FT_Done_Glyph.
FT_Glyph Fonts::Library::outline_of(const Letter& letter, const Pen& pen) const {
  // At 72 dots an inch a point is a pixel, so the size goes in as 64ths of a pixel: 18 becomes
  // 1152. A width of 0 means the same as the height.
  FT_Set_Char_Size(letter.face, 0, std::lround(pen.pixel_size * FIXED), 72, 72);
  // Small letters stand on whole rows of pixels. Their widths stay as they are.
  const FT_Int32 fitting = places(pen.pixel_size) > 1 ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING;
  if (FT_Load_Glyph(letter.face, letter.index, FT_LOAD_NO_BITMAP | fitting) != 0) return nullptr;
  if (pen.italic) {
    // In 16.16 fixed point, x grows by 0.2 of y: a point 10 pixels above the baseline moves 2 to
    // the right, and the baseline itself stays.
    FT_Matrix lean{0x10000, static_cast<FT_Fixed>(SLANT * 0x10000), 0, 0x10000};
    FT_Outline_Transform(&letter.face->glyph->outline, &lean);
  }
  FT_Glyph glyph = nullptr;
  return FT_Get_Glyph(letter.face->glyph, &glyph) == 0 ? glyph : nullptr;
}

std::optional<Fonts::Library::Drawn> Fonts::Library::draw(const Letter& letter, const Pen& pen) const {
  FT_Glyph glyph = outline_of(letter, pen);
  if (!glyph) return std::nullopt;
  if (pen.outline > 0.0f) {
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(freetype, &stroker);
    FT_Stroker_Set(stroker, std::lround(pen.outline * FIXED / 2), FT_STROKER_LINECAP_ROUND,
                   FT_STROKER_LINEJOIN_ROUND, 0);
    // Takes the outer border alone, so the result is the whole letter grown by half the pen's
    // width, not a hollow ring. It replaces the glyph and frees the old one.
    FT_Glyph_StrokeBorder(&glyph, stroker, 0, 1);
    FT_Stroker_Done(stroker);
  }
  std::optional<Drawn> drawn;
  FT_Vector origin{std::lround(pen.part * FIXED), 0};
  // The last argument frees the outline once the bitmap has taken its place. On failure `glyph` is
  // still the outline, so the one release below fits both cases.
  if (FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &origin, 1) == 0) {
    const auto* made = reinterpret_cast<FT_BitmapGlyph>(glyph);
    const FT_Bitmap& bitmap = made->bitmap;
    drawn = Drawn{Image(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), 1),
                  Vec2f(made->left, -made->top)};
    for (int y = 0; y < drawn->mask.height; ++y)
      std::copy_n(bitmap.buffer + y * bitmap.pitch, drawn->mask.width, drawn->mask.at(0, y));
  }
  FT_Done_Glyph(glyph);
  return drawn;
}

Fonts::Fonts(const Resources& files) : library_(std::make_unique<Library>(files)) {}
Fonts::~Fonts() = default;

float Fonts::ascent(const Font& font) const {
  const FT_Face face = library_->files[file_of(font)].face;
  if (!face) return 0.0f;
  // With 20 above the baseline, a natural height of 28 and a line of 34, the spare 6 is halved and
  // the answer is 23. `sized` drops `line`, so line_height gives the natural height.
  const float above = font.size * static_cast<float>(face->ascender) / face->units_per_EM;
  // What a line has to spare lies on both sides of its letters.
  return font.line > 0.0f ? above + (font.line - line_height(font.sized(font.size))) * 0.5f : above;
}

float Fonts::line_height(const Font& font) const {
  if (font.line > 0.0f) return font.line;
  const FT_Face face = library_->files[file_of(font)].face;
  // The descender is negative, so subtracting it adds the depth: 900 and -300 of 1000 units at
  // size 18 make 21.6, rounded to 22.
  return face ? std::round(font.size * static_cast<float>(face->ascender - face->descender) /
                           face->units_per_EM)
              : font.size;
}

float Fonts::width(const Font& font, std::string_view text) const {
  float widest = 0.0f, width = 0.0f;
  for (std::size_t at = 0; at < text.size();) {
    const char32_t letter = next_letter(text, at);
    width = letter == '\n' ? 0.0f : width + library_->letter(file_of(font), letter).advance * font.size;
    widest = std::max(widest, width);
  }
  return widest;
}

// With letters and spaces 10 wide and a room of 50, the e of "ab cdef" would reach 60: the line
// ends at the gap as "ab", 20 wide, and "cd" is measured again as the start of the next. The
// results point into `text`, which must outlive them. An empty text still gives one empty line.
std::vector<TextLine> Fonts::lines(const Font& font, std::string_view text, float room, Wrap wrap) const {
  std::vector<TextLine> result;
  std::size_t start = 0, space = std::string_view::npos;  // of this line, and its last gap between words
  float width = 0.0f, at_space = 0.0f;
  const auto end_line = [&](std::size_t end, float line_width, std::size_t next) {
    result.push_back({text.substr(start, end - start), line_width});
    start = next;
    space = std::string_view::npos;
  };
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t here = at;
    const char32_t letter = next_letter(text, at);
    if (letter == '\n') {
      end_line(here, width, at);
      width = 0.0f;
      continue;
    }
    const float advance = library_->letter(file_of(font), letter).advance * font.size;
    // A space never breaks the line itself, so spaces at its end may run past `room`.
    if (letter == ' ') {
      space = here;
      at_space = width;
    } else if (wrap != Wrap::none && width + advance > room && here > start) {
      if (space != std::string_view::npos) {
        const std::size_t next = space + 1;
        end_line(space, at_space, next);
        width = this->width(font, text.substr(next, here - next));
      }
      // What is left of the word may still be longer than a line.
      if (wrap == Wrap::smart && width + advance > room && here > start) {
        // Testing `here > start` leaves at least one letter on a line, even when the room is
        // narrower than that letter.
        end_line(here, width, here);
        width = 0.0f;
      }
    }
    width += advance;
  }
  end_line(text.size(), width, text.size());
  return result;
}

std::string Fonts::shortened(const Font& font, std::string_view text, float room) const {
  if (width(font, text) <= room) return std::string(text);
  constexpr std::string_view DOTS = "…";
  room -= width(font, DOTS);
  std::size_t end = 0;
  float width = 0.0f;
  for (std::size_t at = 0; at < text.size();) {
    width += library_->letter(file_of(font), next_letter(text, at)).advance * font.size;
    if (width > room) break;
    end = at;
  }
  return std::string(text.substr(0, end)) + std::string(DOTS);
}

const Glyph* Fonts::glyph(const Font& font, char32_t letter, float scale, float outline, float part) const {
  // Quarters of a pixel are enough, and keep a zoom from filling the atlas.
  const auto quarters = [](float pixels) { return static_cast<int>(std::lround(pixels * 4.0f)); };
  const auto whole = [](int count) { return static_cast<float>(count) / 4.0f; };
  // The picture is drawn from the rounded values, not the given ones, so a key always means the
  // same picture: 17.9 pixels and 18.1 both become 72 quarters.
  const int size = quarters(font.size * scale), pen = quarters(outline * scale), at = quarters(part);
  const Library::GlyphKey key{file_of(font), letter, size, pen, at, font.italic};
  if (const auto known = library_->glyphs.find(key); known != library_->glyphs.end())
    return known->second ? &*known->second : nullptr;
  // The atlas may begin anew on the way, so the entry comes last.
  const std::optional<Glyph> made = library_->make(library_->letter(file_of(font), letter),
                                                   {whole(size), whole(pen), whole(at), font.italic});
  const auto& entry = library_->glyphs.emplace(key, made).first->second;
  return entry ? &*entry : nullptr;
}

int Fonts::atlas_generation() const {
  return library_->generation;
}

const TexturePtr& Fonts::atlas() const {
  return library_->sheet.texture();
}

const Glyph* Fonts::field(const Font& font, char32_t letter) const {
  const auto [entry, is_new] =
      library_->fields.try_emplace({file_of(font), letter, font.italic}, std::nullopt);
  if (is_new) entry->second = library_->make_field(font, letter);
  return entry->second ? &*entry->second : nullptr;
}

// Draws each letter afresh, without the atlas. The picture needs at least three bytes a pixel.
void Fonts::write(Image& picture, const Vec2f& baseline, std::string_view text, const Font& font,
                  const Color& color) const {
  const std::array<float, 3> ink{color.r * 255.0f, color.g * 255.0f, color.b * 255.0f};
  float pen = baseline.x;
  for (std::size_t at = 0; at < text.size();) {
    const Library::Letter& letter = library_->letter(file_of(font), next_letter(text, at));
    if (!letter.face) continue;
    // The whole part of the pen places the picture and the rest goes to FreeType: 10.3 gives
    // column 10 and a shift of 0.3.
    const float left = std::floor(pen);
    const auto drawn =
        library_->draw(letter, {.pixel_size = font.size, .part = pen - left, .italic = font.italic});
    pen += letter.advance * font.size;
    if (!drawn) continue;
    const Vec2i corner(glm::round(Vec2f(left, baseline.y) + drawn->offset));
    for (int y = std::max(0, -corner.y); y < std::min(drawn->mask.height, picture.height - corner.y); ++y)
      for (int x = std::max(0, -corner.x); x < std::min(drawn->mask.width, picture.width - corner.x); ++x) {
        const float cover = static_cast<float>(*drawn->mask.at(x, y)) / 255.0f * color.a;
        std::uint8_t* pixel = picture.at(corner.x + x, corner.y + y);
        for (std::size_t part = 0; part < ink.size(); ++part)
          pixel[part] = static_cast<std::uint8_t>(
              std::lround(static_cast<float>(pixel[part]) * (1.0f - cover) + ink[part] * cover));
      }
  }
}

const TexturePtr& Fonts::field_atlas() const {
  return library_->field_sheet.texture();
}

}  // namespace zrv
