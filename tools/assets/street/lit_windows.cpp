// The picture of lit windows: rooms, shops, and the even colours of what shines.
#include <cmath>
#include <iterator>

#include "assets/lib/noise.h"
#include "assets/paint/canvas.h"
#include "assets/street/scene.h"
#include "assets/street/surfaces.h"

namespace zrv::assets {
namespace {

using glm::vec2;

constexpr int WIDE = 1024, SWATCH_ROW = 1024, HIGH = 1088;
constexpr int SHOP_ROW = 224;  // above it are the rooms; shops stand in two columns

glm::vec4 shop_pixels(int which) {  // left, top, right, bottom
  const float x = 512 * float(which % 2), y = SHOP_ROW + 200 * float(which / 2);
  return {x + 3, y + 3, x + 509, y + 197};
}

// A lit room behind its window: warm above, darker towards the floor.
void lit(Image& image, vec2 from, vec2 to, std::uint32_t top, std::uint32_t bottom) {
  for (int i = 0; i < 24; i++) {
    const float a = float(i) / 24, b = float(i + 1) / 24;
    fill(image, panel({from.x, glm::mix(from.y, to.y, a)}, {to.x, glm::mix(from.y, to.y, b) + 0.5f}),
         {glm::mix(hex(top), hex(bottom), a), 1});
  }
}

void curtains(Image& image, vec2 from, vec2 to, std::uint32_t cloth, float open) {
  const float wide = (to.x - from.x) * (1 - open) / 2;
  for (int fold = 0; fold < 6; fold++) {
    const float a = float(fold) / 6 * wide, b = float(fold + 1) / 6 * wide;
    const glm::vec4 shade{hex(cloth) * (fold % 2 ? 0.8f : 1.0f), 1};
    fill(image, panel({from.x + a, from.y}, {from.x + b, to.y}), shade);
    fill(image, panel({to.x - b, from.y}, {to.x - a, to.y}), shade);
  }
}

void paint_room(Image& image, int which) {
  constexpr float EACH = 128, TALL = 224;
  const vec2 from{float(which) * EACH + 3, 3}, to{float(which + 1) * EACH - 3, TALL - 3};
  const vec2 middle = (from + to) * 0.5f;
  constexpr std::uint32_t TOPS[] = {0xffd79a, 0xffc16b, 0xffe3b0, 0xff9d5c,
                                    0xffcf86, 0x7fb6e8, 0xffb978, 0xffdca4};
  constexpr std::uint32_t FLOORS[] = {0xb5703a, 0xa45a2a, 0xc08a52, 0x8a3f2a,
                                      0xa9682f, 0x2c3f78, 0x95552f, 0xb8793f};
  lit(image, from, to, TOPS[which], FLOORS[which]);
  const glm::vec4 dark = ink(0x2c1a14);
  switch (which) {
    case 0:
      curtains(image, from, to, 0xc9713f, 0.5f);
      break;
    case 1:  // a floor lamp and an armchair
      fill(image,
           polygon({{middle.x - 34, 70}, {middle.x - 10, 70}, {middle.x - 2, 100}, {middle.x - 42, 100}}),
           ink(0xfff3cf));
      fill(image, panel({middle.x - 24, 100}, {middle.x - 20, 221}), dark);
      fill(image, panel({middle.x - 4, 150}, {middle.x + 54, 221}, 12), dark);
      break;
    case 2:  // blinds
      for (float y = from.y; y < to.y - 60; y += 9)
        fill(image, panel({from.x, y}, {to.x, y + 4}), ink(0x9a6a3c));
      break;
    case 3: {  // somebody looks out
      const float x = middle.x + 8;
      fill(image, panel({x - 13, 98}, {x + 13, 132}, 12), dark);
      // clang-format off
      fill(image,
           polygon({{x - 34, 224}, {x + 34, 224}, {x + 31, 164}, {x + 26, 151}, {x + 17, 144}, {x + 6, 139},
                    {x + 6, 120}, {x - 6, 120}, {x - 6, 139}, {x - 17, 144}, {x - 26, 151}, {x - 31, 164}}),
           dark);
      // clang-format on
      curtains(image, from, to, 0x7c2f35, 0.66f);
      break;
    }
    case 4:  // plants on the sill
      for (float x : {middle.x - 34, middle.x + 2, middle.x + 36}) {
        fill(image, panel({x - 10, 196}, {x + 10, 221}, 3), ink(0x7a3b22));
        for (float lean : {-16.0f, -6.0f, 5.0f, 15.0f})
          fill(image, line({{x, 198}, {x + lean * 0.6f, 176}, {x + lean, 160}}, 5), ink(0x25401f));
      }
      break;
    case 5:  // only a television
      fill(image, panel({middle.x - 36, 128}, {middle.x + 30, 172}, 3), ink(0xd9f0ff));
      fill(image, panel({middle.x - 46, 180}, {middle.x + 44, 221}, 3), ink(0x10182c));
      break;
    case 6:
      curtains(image, from, to, 0xe0a052, 0.08f);
      break;
    default:  // bookshelf
      for (int row = 0; row < 4; row++) {
        const float y = 60 + 42 * float(row);
        fill(image, panel({from.x + 10, y + 30}, {to.x - 10, y + 34}), dark);
        for (int book = 0; book < 13; book++)
          if (hash01(book, row, 91) > 0.2f) {
            const float x = from.x + 12 + 7.4f * float(book);
            fill(image, panel({x, y + 8 * hash01(book, row, 92)}, {x + 6, y + 30}),
                 ink(book % 3 ? 0x7a3f2a : 0x3f4f5a));
          }
      }
  }
}

// One shop window while it is painted; places are parts of its width and height.
struct Display {
  Image& image;
  vec2 from, size;

  vec2 at(float x, float y) const { return from + vec2(x, y) * size; }
  void box(float x, float y, float wide, float high, std::uint32_t colour, float round = 2) const {
    fill(image, panel(at(x, y), at(x + wide, y + high), round), ink(colour));
  }
  void ball(float x, float y, float pixels, std::uint32_t colour) const {
    fill(image, disc(at(x, y), pixels), ink(colour));
  }
  void shelf(float y) const { box(0, y, 1, 0.025f, 0x4a2f1e, 0); }
};

constexpr std::uint32_t BRIGHT[] = {0xd8392f, 0x2f7a4a, 0xe8b53a, 0x2f5f9f, 0xf4ead4, 0xc2562a};

std::uint32_t some(int i, int row) {
  return BRIGHT[int(hash01(i, row, 101) * 5.99f)];
}

void paint_groceries(const Display& d) {
  for (int row = 0; row < 3; row++) {
    const float y = 0.3f + 0.24f * float(row);
    for (int i = 0; i < 26; i++) {
      const float x = 0.012f + 0.038f * float(i), high = 0.09f + 0.08f * hash01(i / 3, row, 95);
      d.box(x, y - high, 0.028f, high, some(i / 3, row));
      d.box(x, y - high * 0.65f, 0.028f, high * 0.3f, 0xfff6e0, 0);
      if (row == 1) d.box(x + 0.009f, y - high - 0.03f, 0.01f, 0.035f, 0x3a3a3a, 0);  // bottles
    }
    d.shelf(y);
  }
  constexpr std::uint32_t FRUIT[] = {0xe0402a, 0xf09a2a, 0x8ac83a, 0xf4d84a};
  for (int i = 0; i < 44; i++)
    d.ball(0.02f + 0.022f * float(i), 0.9f - 0.03f * float(i % 2), 6, FRUIT[i / 11]);
  d.box(0, 0.92f, 1, 0.08f, 0x7a4a26, 0);
}

void paint_records(const Display& d) {
  for (int row = 0; row < 2; row++)
    for (int i = 0; i < 9; i++) {
      const float x = 0.03f + 0.107f * float(i), y = 0.1f + 0.3f * float(row);
      d.box(x, y, 0.085f, 0.23f, some(i, row + 7));
      d.ball(x + 0.042f, y + 0.115f, 14, hash01(i, row, 96) > 0.5f ? 0x14101c : some(i, row + 9));
      d.ball(x + 0.042f, y + 0.115f, 4, 0xf4ead4);
    }
  for (int i = 0; i < 60; i++)
    d.box(0.015f + 0.0162f * float(i), 0.72f + 0.02f * float(i % 3), 0.011f, 0.16f, some(i / 2, 11), 0);
  d.box(0, 0.86f, 1, 0.14f, 0x5a3826, 0);
}

void paint_tyres(const Display& d) {
  for (int i = 0; i < 7; i++)
    for (int stack = 0; stack < 2; stack++) {
      const float x = 0.08f + 0.14f * float(i), y = 0.78f - 0.36f * float(stack);
      d.ball(x, y, 34, 0x15161a);
      d.ball(x, y, 20, stack == i % 2 ? 0xc8ccd0 : 0x8a9098);
      d.ball(x, y, 6, 0x2a2c30);
    }
  for (int i = 0; i < 20; i++) d.box(0.02f + 0.049f * float(i), 0.07f, 0.03f, 0.13f, some(i / 4, 13));
  d.shelf(0.2f);
}

void paint_laundry(const Display& d) {
  for (int i = 0; i < 9; i++) {
    const float x = 0.02f + 0.109f * float(i);
    d.box(x, 0.46f, 0.1f, 0.5f, 0xf4f8fa, 4);
    d.box(x + 0.01f, 0.49f, 0.08f, 0.07f, 0x8fa8b4, 1);
    d.ball(x + 0.05f, 0.75f, 19, 0x9aaab4);
    d.ball(x + 0.05f, 0.75f, 14, i % 3 ? 0x2a5a74 : 0xe8a04a);
  }
  d.box(0, 0.06f, 1, 0.015f, 0x5a6a72, 0);
  for (int i = 0; i < 16; i++) d.box(0.02f + 0.061f * float(i), 0.075f, 0.045f, 0.24f, some(i, 15), 5);
}

// A dummy on its stand, with a jacket over what it wears below.
void dress_dummy(const Display& d, int which) {
  const vec2 neck = d.at(0.1f + 0.2f * float(which), 0.27f);
  const std::uint32_t jacket = some(which, 17), shirt = some(which, 18),
                      trousers = which % 2 ? 0x3a3230 : 0x24345a;
  const auto cut = [&](const std::vector<vec2>& outline, std::uint32_t colour) {
    std::vector<vec2> moved;
    for (const vec2 at : outline) moved.push_back(neck + at);
    fill(d.image, polygon(moved), ink(colour));
  };
  fill(d.image, disc(neck - vec2(0, 15), 8), ink(0xd8c4ac));
  cut({{-3, -10}, {3, -10}, {3, 2}, {-3, 2}}, 0xc8b49c);
  cut({{-12, 62}, {12, 62}, {14, 122}, {3, 122}, {0, 78}, {-3, 122}, {-14, 122}}, trousers);
  cut({{-8, 1},
       {8, 1},
       {22, 8},
       {27, 58},
       {19, 60},
       {15, 26},
       {15, 66},
       {-15, 66},
       {-15, 26},
       {-19, 60},
       {-27, 58},
       {-22, 8}},
      jacket);
  cut({{-5, 1}, {5, 1}, {2, 64}, {-2, 64}}, shirt);
  cut({{-8, 1}, {-5, 1}, {-1, 30}, {-9, 14}}, 0x1c1a20);
  cut({{8, 1}, {5, 1}, {1, 30}, {9, 14}}, 0x1c1a20);
  fill(d.image, panel(neck + vec2(-16, 124), neck + vec2(16, 127)), ink(0x4a4a50));
}

void paint_clothes(const Display& d) {
  d.box(0, 0.08f, 1, 0.02f, 0x3a3a40, 0);
  for (int i = 0; i < 24; i++)
    d.box(0.01f + 0.041f * float(i), 0.1f, 0.034f, 0.36f, i % 4 ? 0x2f4f86 : 0x24345a, 3);
  for (int i = 0; i < 5; i++) dress_dummy(d, i);
}

void paint_shoes(const Display& d) {
  for (int row = 0; row < 4; row++) {
    const float y = 0.24f + 0.22f * float(row);
    for (int i = 0; i < 11; i++) {
      const vec2 heel = d.at(0.025f + 0.088f * float(i), y);
      fill(d.image,
           polygon({heel, heel + vec2(0, -20), heel + vec2(14, -20), heel + vec2(20, -11),
                    heel + vec2(32, -8), heel + vec2(34, 0)}),
           ink(some(i / 2, row + 19)));
      fill(d.image, panel(heel + vec2(-1, -4), heel + vec2(35, 0)), ink(0xfbf6ea));
    }
    d.shelf(y);
  }
}

void paint_screens(const Display& d) {
  constexpr std::uint32_t SHOWN[] = {0x4ad0ff, 0xff5aa8, 0x7aff9a, 0xffc04a, 0x8a7aff};
  for (int i = 0; i < 5; i++) {
    const float x = 0.02f + 0.196f * float(i);
    d.box(x, 0.1f, 0.176f, 0.42f, 0x101218);
    d.box(x + 0.008f, 0.13f, 0.16f, 0.36f, SHOWN[i], 0);
    d.ball(x + 0.05f + 0.07f * hash01(i, 1, 97), 0.34f, 13, 0xf8fcff);
    d.box(x + 0.008f, 0.4f, 0.16f, 0.09f, SHOWN[(i + 2) % 5], 0);
  }
  for (int i = 0; i < 18; i++) {
    const float x = 0.02f + 0.054f * float(i);
    d.box(x, 0.64f, 0.034f, 0.2f, 0x14161c, 3);
    d.box(x + 0.004f, 0.66f, 0.026f, 0.15f, SHOWN[i % 5], 1);
  }
  d.box(0, 0.85f, 1, 0.15f, 0xe8ecf0, 0);
}

void paint_books(const Display& d) {
  for (int row = 0; row < 4; row++) {
    const float y = 0.25f + 0.22f * float(row);
    for (int i = 0; i < 38; i++) {
      const float high = 0.12f + 0.06f * hash01(i, row, 98);
      d.box(0.01f + 0.0155f * float(i), y - high, 0.0135f, high, some(i, row + 23), 0);
    }
    d.box(0, y, 0.61f, 0.025f, 0x4a2f1e, 0);
  }
  constexpr std::uint32_t PETALS[] = {0xff5a7a, 0xffd04a, 0xf8f4ff, 0xc05aff, 0xff8a3a};
  for (int pot = 0; pot < 6; pot++) {
    const float x = 0.67f + 0.058f * float(pot), y = pot % 2 ? 0.5f : 0.86f;
    d.box(x - 0.02f, y, 0.04f, 0.12f, 0x9a5a38);
    for (int i = 0; i < 9; i++) {
      const float dx = 0.05f * (hash01(i, pot, 99) - 0.5f), dy = 0.24f * hash01(i, pot, 100);
      fill(d.image, line({d.at(x, y), d.at(x + dx, y - dy)}, 2), ink(0x2f6a34));
      d.ball(x + dx, y - dy, 5, PETALS[(pot + i / 4) % 5]);
    }
  }
}

void paint_shop(Image& image, int which) {
  constexpr struct {
    std::uint32_t top, floor;
    void (*paint)(const Display& display);
  } KINDS[SHOPS] = {{0xffe7b4, 0xc08440, paint_groceries}, {0xffc27a, 0xa04c34, paint_records},
                    {0xcdf2e6, 0x4d8f88, paint_tyres},     {0xffd2c0, 0xa85a5a, paint_laundry},
                    {0xfff0d8, 0xb89a80, paint_clothes},   {0xe4ecff, 0x7a86b0, paint_shoes},
                    {0xbcd8ff, 0x3a4a88, paint_screens},   {0xffe4a8, 0xa87a48, paint_books}};
  const glm::vec4 part = shop_pixels(which);
  const vec2 from{part.x, part.y}, to{part.z, part.w};
  lit(image, from, to, KINDS[which].top, KINDS[which].floor);
  KINDS[which].paint({image, from, to - from});
  for (const float x : {0.2f, 0.5f, 0.8f})  // lamps
    fill(image,
         panel(glm::mix(from, to, vec2(x - 0.06f, 0.01f)), glm::mix(from, to, vec2(x + 0.06f, 0.035f)), 2),
         ink(0xffffff));
}

// What a lamp leaves of the light at a place so many widths off.
float pool(vec2 off, float wide) {
  return std::exp(-glm::dot(off, off) / (wide * wide));
}

// Rooms have depth: their lamps light what is near, corners and what lies below the shelves stay dim.
float shop_light(vec2 at) {
  constexpr float DIM = 0.25f, LAMP = 0.75f;
  float light = DIM;
  for (const float x : {0.2f, 0.5f, 0.8f}) light += LAMP * pool((at - vec2(x, 0.12f)) * vec2(1, 0.42f), 0.2f);
  // Two slanting bands of sheen on the pane.
  const float slant = at.x - 0.22f * at.y;
  const float sheen = (slant > 0.56f && slant < 0.66f) || (slant > 0.69f && slant < 0.715f) ? 1.14f : 1.0f;
  return light * sheen * std::min(1.0f, 0.45f + 6 * std::min(at.x, 1 - at.x));
}

float room_light(vec2 at) {
  return 0.22f + 0.8f * pool((at - vec2(0.5f, 0.24f)) * vec2(1, 0.8f), 0.36f);
}

void shade(Image& image, glm::vec4 part, float (*light)(vec2)) {
  const vec2 from{part.x, part.y}, size = vec2(part.z, part.w) - from;
  for (int y = int(part.y); y < int(part.w); y++)
    for (int x = int(part.x); x < int(part.z); x++) {
      const vec2 at = (vec2(x, y) + 0.5f - from) / size;
      image.set(x, y, {to_stored(to_linear(glm::vec3(image.get(x, y))) * light(at)), 1});
    }
}

}  // namespace

Image lit_windows() {
  Image image(WIDE, HIGH);
  image.quality = 88;
  for (int i = 0; i < ROOMS; i++) {
    paint_room(image, i);
    shade(image, {128 * i, 0, 128 * i + 128, SHOP_ROW}, room_light);
  }
  for (int i = 0; i < SHOPS; i++) {
    paint_shop(image, i);
    shade(image, shop_pixels(i), shop_light);
  }
  // Lamps outshine rooms by far, and share their picture.
  constexpr float ROOM = 1.25f;
  for (int y = 0; y < SWATCH_ROW; y++)
    for (int x = 0; x < WIDE; x++)
      image.set(x, y, {to_stored(to_linear(glm::vec3(image.get(x, y))) * ROOM / BRIGHTEST), 1});
  constexpr struct {
    std::uint32_t colour;
    float energy;
  } SWATCHES[] = {{0xffc98a, 3.2f}, {0xeaf4ff, 3.0f},  {0xffa020, 3.2f}, {0xff2a2a, 3.2f},
                  {0xff3fa4, 3.2f}, {0x35d6ff, 3.2f},  {0x4dff88, 2.8f}, {0xffe2b8, 0.24f},
                  {0x8a3cff, 0.5f}, {0xe4ecff, 0.95f}, {0xa8b8e0, 0.45f}};
  static_assert(std::size(SWATCHES) == std::size_t(Look::end) - std::size_t(Look::count));
  for (std::size_t i = 0; i < std::size(SWATCHES); i++)
    fill(image, panel({64 * float(i), SWATCH_ROW}, {64 * float(i + 1), HIGH}),
         {to_stored(to_linear(hex(SWATCHES[i].colour)) * SWATCHES[i].energy / BRIGHTEST), 1});
  return image;
}

glm::vec4 room(int which) {
  const float x = float(which) / ROOMS, edge = 3.0f / WIDE;
  return {x + edge, 6.0f / HIGH, x + 1.0f / ROOMS - edge, 218.0f / HIGH};
}

glm::vec4 shop(int which) {
  return (shop_pixels(which % SHOPS) + glm::vec4(2, 2, -2, -2)) / glm::vec4(WIDE, HIGH, WIDE, HIGH);
}

glm::vec2 swatch(int which) {
  return {(64 * float(which) + 32) / WIDE, (SWATCH_ROW + 32.0f) / HIGH};
}

}  // namespace zrv::assets
