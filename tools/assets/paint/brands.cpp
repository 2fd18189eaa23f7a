// Logos of shops that never were, in one sheet, and the emblem of the game.
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <string_view>
#include <utility>

#include "assets/groups.h"
#include "assets/paint/canvas.h"
#include "assets/paint/pictures.h"

namespace zrv::assets {
namespace {

using glm::vec2;

constexpr int CELL = 192;
constexpr std::uint32_t NIGHT = 0x14161c, PAPER = 0xfff4dc;

// Every logo stands on a badge of its own, since it must read on any wall and any car.
struct Logo {
  Image image{CELL, CELL, {0, 0, 0, 0}};
  const Lettering& letters;

  void badge(const Area& shape, std::uint32_t colour, const Area& inner, std::uint32_t inner_colour) {
    image = Image(CELL, CELL, {hex(colour), 0});  // edges are mixed with what lies beyond them
    fill(image, shape, ink(colour));
    fill(image, inner, ink(inner_colour));
  }
  void round(std::uint32_t rim, std::uint32_t face) {
    badge(disc({96, 96}, 92), rim, disc({96, 96}, 83), face);
  }
  void square(std::uint32_t rim, std::uint32_t face) {
    badge(panel({5, 5}, {187, 187}, 30), rim, panel({14, 14}, {178, 178}, 23), face);
  }
  void word(std::string_view text, float y, float high, std::uint32_t colour) {
    letters.write(image, text, {96, y}, high, ink(colour));
  }
};

void bolt(Logo& l) {
  l.round(NIGHT, 0xffd02e);
  fill(l.image, polygon({{112, 24}, {62, 94}, {92, 94}, {76, 134}, {132, 74}, {100, 74}, {124, 24}}),
       ink(NIGHT));
  l.word("BOLT", 150, 26, NIGHT);
}

void kerbside(Logo& l) {
  l.square(PAPER, 0xd8392f);
  // A high shoe: sole, upper, stripes.
  fill(l.image, polygon({{40, 36}, {78, 30}, {88, 62}, {118, 80}, {150, 88}, {156, 108}, {36, 108}}),
       ink(PAPER));
  fill(l.image, panel({32, 104}, {160, 120}, 7), ink(NIGHT));
  for (float x : {84.0f, 98.0f, 112.0f})
    fill(l.image, line({{x, 72 + (x - 84) * 0.42f}, {x - 14, 96}}, 6), ink(0xd8392f));
  l.word("KERBSIDE", 148, 30, PAPER);
}

void crumbtown(Logo& l) {
  l.round(0xc23b22, 0x1f6f68);
  fill(l.image, polygon({{44, 48}, {148, 48}, {96, 146}}), ink(0xffc94d));
  fill(l.image, line({{44, 46}, {96, 36}, {148, 46}}, 18), ink(0xc98335));
  for (vec2 p : {vec2{76, 66}, vec2{112, 64}, vec2{94, 92}}) fill(l.image, disc(p, 10), ink(0xc23b22));
  fill(l.image, panel({16, 122}, {176, 160}, 8), ink(0xc23b22));
  l.word("CRUMBTOWN", 141, 23, PAPER);
}

void tow(Logo& l) {
  l.square(NIGHT, 0xff5fa2);
  fill(l.image, line({{96, 22}, {96, 62}}, 11), ink(NIGHT));
  fill(l.image, without(disc({90, 88}, 33), disc({90, 88}, 19)), ink(NIGHT));
  fill(l.image, panel({50, 50}, {84, 88}), ink(0xff5fa2));
  fill(l.image, polygon({{48, 92}, {74, 92}, {61, 72}}), ink(NIGHT));
  l.word("TOW FABULOUS", 150, 22, NIGHT);
}

void dial_tone(Logo& l) {
  l.square(0x9fe0ff, 0x1b4fd0);
  for (int i = 0; i < 4; i++) {
    const float x = 48 + 27 * float(i), high = 22 + 20 * float(i);
    fill(l.image, panel({x, 112 - high}, {x + 18, 112}, 5), ink(i < 3 ? PAPER : 0x4f7df0));
  }
  l.word("DIAL TONE", 146, 32, PAPER);
}

void moonwash(Logo& l) {
  l.round(0xbfe9f2, 0x14284f);
  fill(l.image, without(disc({90, 74}, 42), disc({110, 62}, 36)), ink(0xffe9a3));
  for (auto [p, r] : {std::pair{vec2{120, 92}, 10.0f}, {vec2{140, 74}, 7.0f}, {vec2{128, 58}, 5.0f}})
    fill(l.image, without(disc(p, r), disc(p, r - 3)), ink(0xbfe9f2));
  l.word("MOONWASH", 138, 23, 0xbfe9f2);
}

void noodle(Logo& l) {
  l.square(0xffb13b, 0x8c1d2b);
  for (float x : {78.0f, 92.0f, 106.0f})
    fill(l.image, line({{x, 74}, {x + 5, 60}, {x - 3, 46}, {x + 4, 32}}, 5), ink(PAPER));
  fill(l.image, both(disc({96, 72}, 50), panel({40, 76}, {152, 130})), ink(0xffb13b));
  fill(l.image, line({{112, 72}, {162, 30}}, 6), ink(PAPER));
  fill(l.image, line({{122, 74}, {168, 44}}, 6), ink(PAPER));
  l.word("NOODLE ALIBI", 150, 23, PAPER);
}

void nailed(Logo& l) {
  l.round(0xf4f0e4, 0x2d7a3e);
  fill(l.image, line({{66, 118}, {112, 62}}, 14), ink(0xc98335));
  fill(l.image, polygon({{84, 36}, {102, 26}, {144, 62}, {132, 78}, {116, 64}, {104, 70}, {92, 58}}),
       ink(0xf4f0e4));
  l.word("NAILED IT", 142, 27, 0xf4f0e4);
}

void emblem(Output& out) {
  // A street sign's shield; its Z is two streets and the alley between them.
  Image image(312, 400, {0, 0, 0, 0});
  const auto shield = [](float inset) {
    const float i = inset;
    return polygon({{8 + i, 40 + i},
                    {156, 6 + i * 1.05f},
                    {304 - i, 40 + i},
                    {304 - i, 236 - i * 0.2f},
                    {264 - i * 0.8f, 318 - i * 0.6f},
                    {156, 394 - i * 1.2f},
                    {48 + i * 0.8f, 318 - i * 0.6f},
                    {8 + i, 236 - i * 0.2f}});
  };
  fill(image, shield(0), ink(NIGHT));
  fill(image, shield(9), ink(0xffc845));
  fill(image, shield(24), ink(0x1c1f2a));
  fill(image,
       polygon({{66, 96},
                {250, 96},
                {250, 144},
                {142, 252},
                {246, 252},
                {226, 302},
                {60, 302},
                {60, 256},
                {170, 146},
                {66, 146}}),
       ink(0xffc845));
  fill(image, polygon({{250, 96}, {250, 144}, {142, 252}, {112, 252}, {218, 146}, {218, 96}}), ink(0xff8a2a));
  out.write("UI/Brand/brand-emblem.png", png(image));
}

}  // namespace

Image brand_sheet() {
  // The logos in the order of the cells that Content/brand-placements.json names, four a row.
  constexpr void (*LOGOS[])(Logo&) = {bolt, kerbside, crumbtown, tow, dial_tone, moonwash, noodle, nailed};
  const Lettering letters;
  Image sheet(4 * CELL, 2 * CELL, {0, 0, 0, 0});
  for (int i = 0; i < 8; i++) {
    Logo logo{.letters = letters};
    LOGOS[i](logo);
    for (int y = 0; y < CELL; y++)
      for (int x = 0; x < CELL; x++) sheet.set(i % 4 * CELL + x, i / 4 * CELL + y, logo.image.get(x, y));
  }
  return sheet;
}

constexpr glm::ivec2 BOARD_SHEET{1024, 640}, POSTER{256, 128};
constexpr int POSTERS_FROM = 2 * CELL;  // below the logos

Image board_sheet() {
  // A colour for each brand that its logo stands out from, in the order of the logos; the edge is darker.
  constexpr std::uint32_t COLOURS[][2] = {{0x3a6be0, 0x142a78}, {0x35a89a, 0x0f4a52}, {0xff8a4a, 0xb0341f},
                                          {0x7a4ae0, 0x2c1670}, {0xffb04a, 0xc8551f}, {0x7fd8e8, 0x2a7aa0},
                                          {0x2fa07a, 0x0d4a40}, {0xffd05a, 0xc87a1f}};
  const Image logos = brand_sheet();
  Image sheet(BOARD_SHEET.x, BOARD_SHEET.y, {0, 0, 0, 0});
  sheet.quality = 88;
  for (int y = 0; y < logos.height; y++)
    for (int x = 0; x < logos.width; x++) sheet.set(x, y, logos.get(x, y));
  for (int i = 0; i < 8; i++)
    for (int y = 0; y < POSTER.y; y++)
      for (int x = 0; x < POSTER.x; x++) {
        const vec2 at = (vec2(x, y) + 0.5f) / vec2(POSTER) * 2.0f - 1.0f;
        // Rays from behind the logo, brightest where the tubes are.
        const float ray = std::sin(std::atan2(at.y, at.x * 1.7f) * 12) > 0 ? 1.0f : 0.82f;
        const float away = std::min(glm::length(at * vec2(0.8f, 0.75f)), 1.0f);
        const glm::vec3 colour = glm::mix(hex(COLOURS[i][0]), hex(COLOURS[i][1]), away) * ray;
        sheet.set(i % 4 * POSTER.x + x, POSTERS_FROM + i / 4 * POSTER.y + y, {colour, 1});
      }
  return sheet;
}

glm::vec4 logo_part(glm::vec4 logo) {
  const vec2 share = vec2(4 * CELL, 2 * CELL) / vec2(BOARD_SHEET), edge = 2.5f / vec2(BOARD_SHEET);
  return logo * glm::vec4(share, share) + glm::vec4(edge, -2.0f * edge);
}

glm::vec4 poster_part(glm::vec4 logo) {
  const vec2 cell = glm::round(vec2(logo) / vec2(logo.z, logo.w));
  const vec2 edge{1.5f}, from = cell * vec2(POSTER) + vec2(0, POSTERS_FROM) + edge;
  return {from / vec2(BOARD_SHEET), (vec2(POSTER) - 2.0f * edge) / vec2(BOARD_SHEET)};
}

void paint_brands(Output& out) {
  out.write("Art/Brands/brand_ui_logos.png", png(brand_sheet()));
  emblem(out);
}

void make_pictures(Output& out) {
  paint_walls(out);
  paint_effects(out);
  paint_sky(out);
  paint_brands(out);
}

}  // namespace zrv::assets
