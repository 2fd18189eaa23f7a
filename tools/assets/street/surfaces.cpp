#include "assets/street/surfaces.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <iterator>

#include "assets/lib/noise.h"
#include "assets/paint/canvas.h"
#include "assets/paint/pictures.h"
#include "assets/paint/relief.h"
#include "assets/street/murals.h"
#include "assets/street/scene.h"

namespace zrv::assets {
namespace {

constexpr float BRIGHTEST = 3.2f;  // light of the whitest place in the picture of lit windows

// Worn, patched, and wet: the film of water lies in every hollow and gathers in puddles.
Spot asphalt(float u, float v) {
  const float grain = layered_noise(u * 160, v * 160, 160, 2, 71),
              wide = layered_noise(u * 5, v * 5, 5, 4, 73);
  const float hollow = layered_noise(u * 8, v * 8, 8, 3, 75);
  const float puddle = step_between(0.60f, 0.74f, hollow + 0.06f * (grain - 0.5f));
  Spot spot;
  spot.height = (1 - puddle) * (0.35f * grain + 0.3f * wide) + 0.2f * puddle;
  const float light = 0.36f + 0.13f * (wide - 0.5f) + 0.07f * (grain - 0.5f) * (1 - puddle);
  // Water shows the sky, paler than the wet rim around it.
  const float rim = step_between(0.50f, 0.60f, hollow) * (1 - puddle);
  spot.colour = glm::mix(glm::vec3(0.95f, 0.97f, 1.0f) * light * (1 - 0.12f * rim),
                         glm::vec3(0.33f, 0.33f, 0.40f), 0.7f * puddle);
  spot.rough =
      std::clamp(0.42f + 0.25f * (grain - 0.5f) + 0.25f * (wide - 0.5f) - 0.34f * puddle, 0.06f, 1.0f);
  return spot;
}

// Slabs of 75 cm with worn corners, chewing gum and the dirt of years in their joints.
Spot paving(float u, float v) {
  constexpr int SLABS = 4;
  const float grain = layered_noise(u * 90, v * 90, 90, 2, 221),
              wide = layered_noise(u * 4, v * 4, 4, 4, 223);
  const glm::vec2 at{u * SLABS, v * SLABS}, in = at - glm::floor(at);
  const float waver = 0.02f * (layered_noise(u * 30, v * 30, 30, 2, 225) - 0.5f);
  const float edge = std::min(std::min(in.x, 1 - in.x), std::min(in.y, 1 - in.y)) + waver;
  const float face = step_between(0.012f, 0.035f, edge), dirt = 1 - step_between(0.02f, 0.22f, edge);
  const float own = hash01(int(at.x), int(at.y), 227);
  const float damp = step_between(0.52f, 0.68f, layered_noise(u * 3, v * 3, 3, 4, 229));
  Spot spot;
  spot.height = face * (0.9f + 0.1f * own) + 0.12f * (grain - 0.5f);
  const float light = 0.60f + 0.10f * (own - 0.5f) + 0.16f * (wide - 0.5f) + 0.07f * (grain - 0.5f);
  spot.colour = glm::vec3(1.0f, 0.975f, 0.94f) * light * (1 - 0.16f * dirt) * (0.42f + 0.58f * face) *
                (1 - 0.14f * damp);
  for (int i = 0; i < 14; i++) {
    const glm::vec2 gum{hash01(i, 1, 231), hash01(i, 2, 231)};
    spot.colour *= 0.6f + 0.4f * step_between(0.003f, 0.006f, glm::distance(glm::vec2(u, v), gum));
  }
  spot.rough = std::clamp(0.78f + 0.1f * grain - 0.4f * damp, 0.1f, 1.0f);
  return spot;
}

Spot tar(float u, float v) {
  const float grain = layered_noise(u * 90, v * 90, 90, 2, 81), wide = layered_noise(u * 4, v * 4, 4, 4, 83);
  const float strip = u * 4 - std::floor(u * 4), seam = step_between(0.0f, 0.03f, std::min(strip, 1 - strip));
  Spot spot;
  spot.height = 0.5f * grain + 0.5f * seam;
  spot.colour = glm::vec3(0.36f, 0.37f, 0.40f) * (0.85f + 0.3f * (wide - 0.5f) + 0.12f * grain) *
                (0.75f + 0.25f * seam);
  spot.rough = 0.75f - 0.45f * step_between(0.55f, 0.65f, wide);
  return spot;
}

// What years leave on everything painted: stains, scratches, and what the rain has washed down. Colours are
// multiplied by it.
Image wear_and_tear() {
  constexpr int SIZE = 512;
  Image image(SIZE, SIZE);
  for (int y = 0; y < SIZE; y++)
    for (int x = 0; x < SIZE; x++) {
      const float u = float(x) / SIZE, v = float(y) / SIZE;
      const auto patches = [&](int count, std::uint32_t seed) {
        return layered_noise(u * float(count), v * float(count), count, 4, seed);
      };
      const float drips = layered_noise(u * 64, 0, 64, 2, 251), scuffs = layered_noise(0, v * 90, 90, 2, 253);
      const float washed = step_between(0.45f, 0.7f, patches(3, 255)) * step_between(0.4f, 0.75f, drips),
                  scratched = step_between(0.55f, 0.7f, patches(9, 257)) * step_between(0.6f, 0.7f, scuffs);
      const float light =
          1 - 0.10f * patches(96, 259) - 0.16f * patches(4, 261) - 0.13f * washed - 0.07f * scratched;
      image.set(x, y, {glm::vec3(1.0f, 0.99f, 0.97f) * light, 1});
    }
  return image;
}

using glm::vec2;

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
  constexpr float WIDE = 128, HIGH = 224;
  const vec2 from{float(which) * WIDE + 3, 3}, to{float(which + 1) * WIDE - 3, HIGH - 3};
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
    case 3:  // somebody looks out
      fill(image, disc({middle.x + 8, 118}, 17), dark);
      fill(image, panel({middle.x - 22, 136}, {middle.x + 38, 224}, 20), dark);
      curtains(image, from, to, 0x7c2f35, 0.66f);
      break;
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

void paint_shop(Image& image, int which) {
  const vec2 from{float(which) * 256 + 3, 229}, to{float(which + 1) * 256 - 3, 509};
  constexpr std::uint32_t TOPS[] = {0xffe7b4, 0xffc27a, 0xcdf2e6, 0xffd2c0};
  constexpr std::uint32_t FLOORS[] = {0xc08440, 0xa04c34, 0x4d8f88, 0xa85a5a};
  lit(image, from, to, TOPS[which], FLOORS[which]);
  // Goods on shelves; each shop has its own colours and sizes.
  constexpr std::uint32_t GOODS[][4] = {{0xd8392f, 0x2f6f4a, 0xe8b53a, 0x3a5f9a},
                                        {0x2a1d2a, 0x7a2f4a, 0xd8a24a, 0x1f3a4a},
                                        {0xf4f8f4, 0xbfd8e0, 0xf4f8f4, 0x7fa8b8},
                                        {0x3a3f4a, 0xb84a3a, 0x5a626e, 0xd8b04a}};
  for (int row = 0; row < 4; row++) {
    const float y = from.y + 66 + 52 * float(row);
    for (int i = 0; i < 16; i++) {
      const float x = from.x + 8 + 15 * float(i), high = 16 + 22 * hash01(i, row, 95 + std::uint32_t(which));
      if (hash01(i, row, 99 + std::uint32_t(which)) < 0.86f)
        fill(image, panel({x, y - high}, {x + 12, y}, which == 2 ? 6.0f : 2.0f),
             ink(GOODS[which][int(hash01(i, row, 101) * 4)]));
    }
    fill(image, panel({from.x, y}, {to.x, y + 5}), ink(0x3a2418));
  }
  for (float x : {60.0f, 128.0f, 196.0f})
    fill(image, panel({from.x + x - 22, from.y + 4}, {from.x + x + 22, from.y + 9}, 2), ink(0xffffff));
}

Image lit_windows() {
  Image image(1024, 576);
  image.quality = 88;
  for (int i = 0; i < ROOMS; i++) paint_room(image, i);
  for (int i = 0; i < SHOPS; i++) paint_shop(image, i);
  // Lamps outshine rooms by far, and share their picture.
  constexpr float ROOM = 1.25f;
  for (int y = 0; y < 512; y++)
    for (int x = 0; x < 1024; x++)
      image.set(x, y, {to_stored(to_linear(glm::vec3(image.get(x, y))) * ROOM / BRIGHTEST), 1});
  constexpr struct {
    std::uint32_t colour;
    float energy;
  } SWATCHES[] = {{0xffc98a, 3.2f}, {0xeaf4ff, 3.0f}, {0xffa020, 3.2f},  {0xff2a2a, 3.2f}, {0xff3fa4, 3.2f},
                  {0x35d6ff, 3.2f}, {0x4dff88, 2.8f}, {0xffe2b8, 0.24f}, {0x8a3cff, 0.5f}};
  static_assert(std::size(SWATCHES) == std::size_t(Look::end) - std::size_t(Look::count));
  for (std::size_t i = 0; i < std::size(SWATCHES); i++)
    fill(image, panel({64 * float(i), 512}, {64 * float(i + 1), 576}),
         {to_stored(to_linear(hex(SWATCHES[i].colour)) * SWATCHES[i].energy / BRIGHTEST), 1});
  return image;
}

// Houses beyond the walls: dim masonry with a ledge for each floor, and rows of windows, most of them dark.
Image far_windows() {
  constexpr float EACH = 64;
  Image image(512, 512);
  image.quality = 88;
  for (int y = 0; y < 512; y++)
    for (int x = 0; x < 512; x++) {
      const float dirt = layered_noise(float(x) / 64, float(y) / 64, 8, 4, 114);
      image.set(x, y, {hex(0x2a2838) * (0.55f + 0.5f * dirt), 1});
    }
  constexpr std::uint32_t LIGHTS[] = {0xffc67a, 0xffb060, 0xffe0b0, 0x9cc4ff};
  for (int row = 0; row < 8; row++) {
    fill(image, panel({0, EACH * float(row) + 2}, {512, EACH * float(row) + 6}), ink(0x3c3848));
    for (int column = 0; column < 8; column++) {
      const vec2 from{EACH * float(column) + 17, EACH * float(row) + 17}, to = from + vec2(30, 35);
      const bool lit_up = hash01(column, row, 111) >= 0.62f;
      const float strength = 0.35f + 0.65f * hash01(column, row, 113);
      const glm::vec3 light = hex(LIGHTS[int(hash01(column, row, 112) * 4)]) * strength;
      fill(image, panel(from - 2.0f, to + 2.0f), ink(0x45404e));
      fill(image, panel(from, to), {lit_up ? light : hex(0x10121c), 1});
      if (lit_up && column % 3 != row % 3)  // a blind, half down
        fill(image, panel(from, {to.x, from.y + 6 + 18 * hash01(column, row, 115)}), {light * 0.7f, 1});
      fill(image, panel({from.x + 14, from.y}, {from.x + 16, to.y}), ink(0x2a2630));
      fill(image, panel({from.x - 4, to.y + 1}, {to.x + 4, to.y + 5}), ink(0x4c4858));
    }
  }
  return image;
}

void wear(Model& model, Material& m, const Relief& relief) {
  m.albedo = model.add(relief.colour);
  m.normal = model.add(relief.slope);
  m.orm = model.add(relief.rough);
}

}  // namespace

glm::vec4 room(int which) {
  const float x = float(which) / ROOMS, edge = 3.0f / 1024;
  return {x + edge, 6.0f / 576, x + 1.0f / ROOMS - edge, 218.0f / 576};
}

glm::vec4 shop(int which) {
  const float x = float(which) / SHOPS, edge = 3.0f / 1024;
  return {x + edge, 232.0f / 576, x + 1.0f / SHOPS - edge, 506.0f / 576};
}

glm::vec2 swatch(int which) {
  return {(64 * float(which) + 32) / 1024, 544.0f / 576};
}

void paint_surfaces(Model& model) {
  for (int i = 0; i < int(Look::count); i++) {
    Material m{.roughness = 0.85f};
    switch (Look(i)) {
      case Look::plain:
        m.name = "plain", m.albedo = model.add(wear_and_tear());
        break;
      case Look::metal:
        m.name = "metal", m.metallic = 0.4f, m.roughness = 0.4f;
        break;
      case Look::neon:
        m.name = "neon", m.colour = {0, 0, 0, 1}, m.glow = to_linear(hex(0xff3fa4)) * BRIGHTEST;
        break;
      case Look::asphalt:
        m.name = "asphalt", m.roughness = 0.69f, wear(model, m, relief(1024, 3, asphalt));
        break;
      case Look::paving:
        m.name = "paving", m.roughness = 1, wear(model, m, relief(512, 4, paving));
        break;
      case Look::brick:
        m.name = "brick", m.roughness = 1, wear(model, m, brick_wall());
        break;
      case Look::concrete:
        m.name = "concrete", m.roughness = 1, wear(model, m, concrete_wall());
        break;
      case Look::tar:
        m.name = "tar", m.roughness = 1, wear(model, m, relief(512, 3, tar));
        break;
      case Look::boards:
        m.name = "boards", m.colour = {0.05f, 0.05f, 0.05f, 1}, m.roughness = 0.4f;
        m.albedo = m.glow_map = model.add(board_sheet());
        m.glow = glm::vec3(1.15f), m.alpha = Material::Alpha::mask;
        break;
      case Look::murals:
        m.name = "murals", m.roughness = 0.7f, m.albedo = model.add(mural_sheet()),
        m.alpha = Material::Alpha::mask;
        break;
      case Look::rooms:
        m.name = "rooms", m.colour = {0.02f, 0.02f, 0.02f, 1}, m.roughness = 0.15f;
        m.glow = glm::vec3(BRIGHTEST), m.glow_map = model.add(lit_windows());
        break;
      case Look::towers:
        m.name = "towers", m.colour = {0.02f, 0.022f, 0.035f, 1}, m.glow = glm::vec3(1.0f),
        m.glow_map = model.add(far_windows());
        break;
      default:
        break;
    }
    model.add(std::move(m));
  }
}

}  // namespace zrv::assets
