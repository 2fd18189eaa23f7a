#include "assets/street/murals.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/geometric.hpp>
#include <iterator>

#include "assets/lib/noise.h"
#include "assets/paint/canvas.h"
#include "assets/street/plants.h"

namespace zrv::assets {
namespace {

using glm::vec2;

// Where each kind begins in the sheet, downwards, and how many share a row of it.
constexpr int WIDE = 1024, HIGH_SHEET = 2048;
struct Row {
  float top, high;
  int count;
};
constexpr Row POSTER_ROW{1024, 176, POSTERS}, LABEL_ROW{1200, 32, 4}, FIGURE_ROW{1520, 32, 8},
    TAG_ROW{1584, 144, TAGS};
constexpr int PLANTS_FROM = HIGH_SHEET - PLANTS.y;

glm::vec4 cell(const Row& row, int which) {  // left, top, width, height in pixels
  const float wide = float(WIDE) / float(row.count);
  return {wide * float(which % row.count), row.top + row.high * float(which / row.count), wide, row.high};
}

glm::vec4 part(glm::vec4 pixels) {
  return pixels / glm::vec4(WIDE, HIGH_SHEET, WIDE, HIGH_SHEET);
}

// Letters with a rim and a long shadow, as they are sprayed.
void spray(Image& image, const Lettering& letters, const char* word, vec2 middle, float capital,
           glm::vec4 body, glm::vec4 rim, glm::vec4 shadow) {
  for (int n = 0; n < 32; n++) {
    const float a = 6.2831853f * float(n) / 32;
    letters.write(image, word, middle + vec2(std::cos(a), std::sin(a)) * capital * 0.08f, capital, rim);
  }
  for (int n = 6; n > 0; n--)
    letters.write(image, word, middle + vec2(float(n)) * capital * 0.012f, capital, shadow);
  letters.write(image, word, middle, capital, body);
}

// Somebody's evening over the block, on the high walls in the middle of each side.
void paint_evening(Image& image, const Lettering& letters, float top) {
  constexpr float HIGH = 512;
  constexpr std::uint32_t SKY[] = {0x2a1f6e, 0x7a2f8a, 0xe0457a, 0xff8a4a, 0xffc45a};
  for (int y = 0; y < int(HIGH); y++) {
    const float at = float(y) / HIGH * 3.999f;
    const auto band = std::size_t(at);
    const glm::vec4 colour{glm::mix(hex(SKY[band]), hex(SKY[band + 1]), at - float(band)), 1};
    for (int x = 0; x < 1024; x++) image.set(x, int(top) + y, colour);
  }
  // The sun goes down in stripes.
  const vec2 sun{690, top + 300};
  for (int i = 0; i < 7; i++)
    fill(image,
         both(disc(sun, 190), panel({0, sun.y - 190 + 56 * float(i)},
                                    {1024, sun.y - 190 + 56 * float(i) + 54 - 5 * float(i)})),
         ink(0xfff0b0));
  for (int row = 0; row < 2; row++)
    for (int i = 0; i < 15; i++) {
      const float wide = 50 + 40 * hash01(i, row, 241), x = 76 * float(i) - 30 + 20 * hash01(i, row, 242),
                  roof = top + 330 + 70 * float(row) - 110 * hash01(i, row, 243);
      fill(image, panel({x, roof}, {x + wide, top + HIGH}), ink(row ? 0x161038 : 0x4a1f66));
      for (int window = 0; row && window < 12; window++)
        if (hash01(i * 16 + window, 1, 244) > 0.55f) {
          const vec2 from{x + 8 + 14 * float(window % 3), roof + 14 + 22 * float(window / 3)};
          fill(image, panel(from, from + vec2(8, 12)),
               ink(hash01(i, window, 245) > 0.3f ? 0xffd05a : 0x62e0ff));
        }
    }
  spray(image, letters, "OUR BLOCK", {412, top + 215}, 165, ink(0xf6fbff), ink(0x161038), ink(0xe0457a));
}

void paint_sides(Image& image, const Lettering& letters) {
  constexpr struct {
    const char* word;
    std::uint32_t cloud, fill, light, rim;
  } MURALS[] = {{"RED SIDE", 0x5a1030, 0xe8322a, 0xffb04a, 0xfff2d8},
                {"BLUE SIDE", 0x14245c, 0x1f6fe0, 0x62e0ff, 0xf2fbff}};
  for (int i = 0; i < 2; i++) {
    const vec2 middle{512, 128 + 256 * float(i)};
    for (int n = 0; n < 34; n++) {
      const vec2 at = middle + vec2((hash01(n, i, 171) - 0.5f) * 880, (hash01(n, i, 172) - 0.5f) * 110);
      fill(image, disc(at, 24 + 36 * hash01(n, i, 173)), ink(MURALS[i].cloud));
    }
    spray(image, letters, MURALS[i].word, middle, 168, ink(MURALS[i].fill), ink(MURALS[i].rim),
          ink(0x101018));
    // The upper half of the letters catches the light.
    for (int y = int(middle.y) - 90; y < int(middle.y) + 90; y++)
      for (int x = 0; x < 1024; x++) {
        const glm::vec4 c = image.get(x, y);
        if (glm::distance(glm::vec3(c), hex(MURALS[i].fill)) > 0.05f) continue;
        const float t = std::clamp((middle.y + 30 - float(y)) / 110, 0.0f, 1.0f);
        image.set(x, y, {glm::mix(hex(MURALS[i].fill), hex(MURALS[i].light), t * t), 1});
      }
  }
}

void paint_tags(Image& image, const Lettering& letters) {
  constexpr struct {
    const char* word;
    std::uint32_t cloud, body, rim;
  } WORDS[TAGS] = {{"KINGS", 0x3a1a5c, 0xffc83a, 0xfff4dc},
                   {"NO SLEEP", 0x10343c, 0x4dffd0, 0x0c1418},
                   {"LOUD", 0x5c1a34, 0xff5a8a, 0xffe8f0},
                   {"EAST 9", 0x18305c, 0xf4f0e4, 0x2f7fe0}};
  for (int i = 0; i < TAGS; i++) {
    const glm::vec4 at = cell(TAG_ROW, i);
    const vec2 middle = vec2(at.x, at.y) + vec2(at.z, at.w) / 2.0f;
    for (int n = 0; n < 22; n++)
      fill(image,
           disc(middle + vec2((hash01(n, i, 271) - 0.5f) * 190, (hash01(n, i, 272) - 0.5f) * 64),
                12 + 20 * hash01(n, i, 273)),
           ink(WORDS[i].cloud));
    const float capital = std::min(74.0f, 74 * 200 / letters.width(WORDS[i].word, 74));
    spray(image, letters, WORDS[i].word, middle, capital, ink(WORDS[i].body), ink(WORDS[i].rim),
          ink(0x101018));
  }
}

// White letters, as they are stencilled on steel or stand over a shop.
void paint_labels(Image& image, const Lettering& letters) {
  // clang-format off
  constexpr std::array<const char*, LABELS> WORDS{
    "SOUTH SIDE CARGO", "BLUE HERON LINE", "OSPREY FREIGHT",  "HARROW & SONS",  // on containers and wagons
    "SLOW BOAT CO",     "KETTLE BAY",      "TALL ORDER",      "NIGHT FERRY",
    "SALT & ROPE",      "LUCKY CRANE",     "GREY GULL",       "OLD ANCHOR",
    "RED BUOY LINE",    "LONG WAY HOME",   "TWO COUSINS",     "FOGHORN",
    "PELICAN PARCELS",  "IRON MULE",       "LAST CALL CARGO", "DRY SOCKS LTD",
    "BIG LIFT",         "NINE KNOTS",      "SOUTH BY SOUTH",  "HEAVY WEATHER",
    "LOAD 24.0 T",      "TARE 12.4 T",     "GRAIN",           "COAL",
    "SHOES",            "BOOKS",           "SNACKS",          "RECORDS",        // over shops
    "GAMES",            "JEANS",           "PHONES",          "FLOWERS",
    "EXIT",             "BIKES",           "COAL STAGE",      "JACKPOT"};
  // clang-format on
  for (int i = 0; i < LABELS; i++) {
    const glm::vec4 at = cell(LABEL_ROW, i);
    const float capital = std::min(25.0f, 25 * 244 / letters.width(WORDS[std::size_t(i)], 25));
    letters.write(image, WORDS[std::size_t(i)], vec2(at.x, at.y) + vec2(at.z, at.w) / 2.0f, capital,
                  ink(0xf0ece0));
  }
}

// Their halves meet in the middle of the number.
constexpr std::array<std::array<const char*, 8>, 2> FIGURES{{
    {"4471", "2190", "5083", "3367", "7715", "9042", "1856", "6628"},
    {"036", "774", "912", "208", "545", "381", "690", "127"},
}};

void paint_figures(Image& image, const Lettering& letters) {
  constexpr float CAPITAL = 25, GAP = 4;
  for (int i = 0; i < 16; i++) {
    const glm::vec4 at = cell(FIGURE_ROW, i);
    const char* word = FIGURES[std::size_t(i / 8)][std::size_t(i % 8)];
    const float off = GAP + letters.width(word, CAPITAL) / 2;
    letters.write(image, word, {i < 8 ? at.x + at.z - off : at.x + off, at.y + at.w / 2}, CAPITAL,
                  ink(0xf0ece0));
  }
}

// What hangs on the walls of rooms, each in colours of its own.
constexpr struct Poster {
  const char *title, *line;
  std::uint32_t ground, shape, text;
} SHEETS[POSTERS] = {{"PARADISE", "FLIGHTS DAILY", 0xff9a5a, 0xfff0b0, 0x2a1f4e},
                     {"FIGHT NIGHT", "FRIDAY 9 PM", 0xc8281e, 0xffd23a, 0xfff6e4},
                     {"LOW END", "LIVE ON THE BLOCK", 0x1c1440, 0xff3fa4, 0x7af0ff},
                     {"LOST CAT", "ANSWERS TO BISCUIT", 0xf4f0e4, 0x3a3a40, 0x1a1a20},
                     {"THE LAST TRAM", "IN CINEMAS", 0x0e3a44, 0xf0c860, 0xf4f0e4},
                     {"HOUSE RULES", "NO SHOUTING AFTER 10", 0xe8d8a8, 0x8a3426, 0x3a2418},
                     {"MOON TOURS", "ONE WAY", 0x10183c, 0xe8ecf8, 0xffc45a},
                     {"BLOCK PARTY", "BRING A CHAIR", 0x2f8f6a, 0xffe14a, 0xfffbea}};

void paint_motif(Image& image, int which, vec2 from, vec2 to) {
  const Poster& sheet = SHEETS[which];
  const vec2 heart = (from + to) / 2.0f - vec2(0, 16);
  switch (which) {
    case 1:  // two gloves
      for (const float side : {-1.0f, 1.0f}) {
        fill(image, disc(heart + vec2(side * 25, 0), 23), ink(sheet.shape));
        fill(image, panel(heart + vec2(side * 36 - 12, 14), heart + vec2(side * 36 + 12, 38), 4),
             ink(0x2a1414));
      }
      break;
    case 2:  // a record
      for (const auto& [radius, colour] : {std::pair(44.0f, 0x08080cu),
                                           {32.0f, 0x2a2a34u},
                                           {30.0f, 0x08080cu},
                                           {16.0f, sheet.shape},
                                           {3.0f, 0xffffffu}})
        fill(image, disc(heart, radius), ink(colour));
      break;
    case 3:  // the cat
      fill(image, disc(heart + vec2(0, 6), 26), ink(sheet.shape));
      for (const float side : {-1.0f, 1.0f}) {
        const vec2 ear = heart + vec2(side * 16, -12);
        fill(image, polygon({ear + vec2(-9, 4), ear + vec2(9, 4), ear + vec2(side * 7, -20)}),
             ink(sheet.shape));
        fill(image, disc(heart + vec2(side * 10, 2), 4), ink(0xd8f04a));
      }
      break;
    case 5:  // small print
      for (int row = 0; row < 7; row++)
        fill(image,
             panel({from.x + 16, from.y + 50 + 13 * float(row)},
                   {to.x - 16 - 24 * hash01(row, 1, 281), from.y + 55 + 13 * float(row)}),
             ink(sheet.shape));
      break;
    default:  // a sun or a moon over hills
      fill(image, disc(heart, 30), ink(sheet.shape));
      for (int hill = 0; hill < 5; hill++)
        fill(image,
             both(panel({from.x, heart.y}, {to.x, to.y}),
                  disc({from.x + 28 * float(hill), heart.y + 62 + 14 * hash01(hill, which, 283)}, 40)),
             ink(sheet.text, 0.85f));
  }
}

void paint_poster(Image& image, const Lettering& letters, int which) {
  const Poster& sheet = SHEETS[which];
  const glm::vec4 at = cell(POSTER_ROW, which);
  const vec2 from{at.x + 3, at.y + 3}, to = vec2(at.x + at.z, at.y + at.w) - 3.0f;
  fill(image, panel(from - 2.0f, to + 2.0f), ink(0xe8e4d8));
  fill(image, panel(from, to), ink(sheet.ground));
  paint_motif(image, which, from, to);
  const auto write = [&](const char* words, float y, float capital, std::uint32_t colour) {
    letters.write(image, words, {(from.x + to.x) / 2, y},
                  std::min(capital, capital * 108 / letters.width(words, capital)), ink(colour));
  };
  fill(image, panel({from.x, to.y - 34}, to), ink(sheet.ground));
  write(sheet.title, from.y + 20, 22, sheet.text);
  write(sheet.line, to.y - 16, 12, sheet.text);
}

}  // namespace

Image mural_sheet() {
  Image image(WIDE, HIGH_SHEET, {0, 0, 0, 0});
  image.quality = 88;
  const Lettering letters;
  paint_sides(image, letters);
  paint_evening(image, letters, 512);
  for (int i = 0; i < POSTERS; i++) paint_poster(image, letters, i);
  paint_labels(image, letters);
  paint_figures(image, letters);
  paint_tags(image, letters);
  const Image plants = plant_sheet();
  for (int y = 0; y < PLANTS.y; y++)
    for (int x = 0; x < PLANTS.x; x++) image.set(x, PLANTS_FROM + y, plants.get(x, y));
  return image;
}

glm::vec4 side_mural(bool blue) {
  return part({0, blue ? 256 : 0, WIDE, 256});
}

glm::vec4 evening_mural() {
  return part({0, 512, WIDE, 512});
}

glm::vec4 poster(int which) {
  return part(cell(POSTER_ROW, which % POSTERS));
}

glm::vec4 label(Label which) {
  return part(cell(LABEL_ROW, int(which)));
}

Label one_of(Label first, int number) {
  const int count = first == Label::company ? 24 : first == Label::shop ? 8 : 4;
  return Label(int(first) + number % count);
}

std::array<glm::vec4, 2> figures(int number) {
  // Neighbours differ in both halves.
  return {part(cell(FIGURE_ROW, number % 8)), part(cell(FIGURE_ROW, 8 + (number + number / 8) % 8))};
}

glm::vec4 plants_part() {
  return part({0, PLANTS_FROM, PLANTS});
}

glm::vec4 tag(int which) {
  return part(cell(TAG_ROW, which % TAGS));
}

}  // namespace zrv::assets
