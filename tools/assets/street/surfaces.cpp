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

// Worn, patched, and wet: the film of water lies in every hollow and gathers in puddles.
Spot asphalt(float u, float v) {
  const float grain = layered_noise(u * 320, v * 320, 320, 1, 71),
              wide = layered_noise(u * 4, v * 4, 4, 4, 73);
  const float chips = layered_noise(u * 512, v * 512, 512, 1, 77);  // the stones in the tar
  const float hollow = layered_noise(u * 5, v * 5, 5, 3, 75);
  const float puddle = step_between(0.57f, 0.68f, hollow + 0.06f * (grain - 0.5f));
  Spot spot;
  spot.height = (1 - puddle) * (0.3f * grain + 0.1f * chips + 0.3f * wide) + 0.2f * puddle;
  const float stones = 0.06f * (grain - 0.5f) + 0.12f * (chips - 0.5f);
  const float light = 0.36f + 0.13f * (wide - 0.5f) + stones * (1 - puddle);
  // The rim around it is wet.
  const float rim = step_between(0.47f, 0.57f, hollow) * (1 - puddle);
  spot.colour = glm::mix(glm::vec3(0.95f, 0.97f, 1.0f) * light * (1 - 0.12f * rim),
                         glm::vec3(0.22f, 0.22f, 0.27f), 0.7f * puddle);
  spot.rough = std::clamp(0.42f + 0.1f * (grain - 0.5f) + 0.1f * (chips - 0.5f) * (1 - puddle) +
                              0.25f * (wide - 0.5f) - 0.34f * puddle,
                          0.06f, 1.0f);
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

// Slabs of 1.2 m, full of chips and polished every night; strips of brass between them.
Spot terrazzo(float u, float v) {
  constexpr int SLABS = 4;
  constexpr glm::vec3 CHIPS[] = {
      {0.30f, 0.27f, 0.26f}, {0.86f, 0.82f, 0.74f}, {0.55f, 0.36f, 0.28f}, {0.40f, 0.46f, 0.48f}};
  const glm::vec2 at{u * SLABS, v * SLABS}, in = at - glm::floor(at);
  const float edge = std::min(std::min(in.x, 1 - in.x), std::min(in.y, 1 - in.y));
  const float wide = layered_noise(u * 6, v * 6, 6, 4, 261);
  const float own = hash01(int(at.x) % SLABS, int(at.y) % SLABS, 267);
  Spot spot;
  spot.colour =
      glm::mix(glm::vec3(0.50f, 0.47f, 0.45f), glm::vec3(0.58f, 0.54f, 0.49f), own) * (0.92f + 0.16f * wide);
  const float chip = value_noise(u * 230, v * 230, 230, 263), kind = value_noise(u * 110, v * 110, 110, 265);
  spot.colour =
      glm::mix(spot.colour, CHIPS[std::size_t(kind * 3.99f)], 0.36f * step_between(0.62f, 0.7f, chip));
  spot.height = 1;
  spot.rough = 0.22f + 0.08f * own + 0.1f * wide;
  if (edge < 0.008f) spot = {.height = 0.9f, .colour = {0.62f, 0.48f, 0.24f}, .rough = 0.3f};
  return spot;
}

// Drops on their way down: threads of light, thinner towards the edges of the jet.
Image falling_water() {
  constexpr int WIDE = 64, HIGH = 256;
  Image image(WIDE, HIGH);
  for (int y = 0; y < HIGH; y++)
    for (int x = 0; x < WIDE; x++) {
      const float u = (float(x) + 0.5f) / WIDE, v = float(y) / HIGH;
      const float threads = layered_noise(u * 16, v * 8, 8, 2, 271),
                  drops = layered_noise(u * 32, v * 32, 32, 2, 273);
      const float jet = 1 - std::abs(2 * u - 1);
      const float alpha = step_between(0, 0.7f, jet) *
                          step_between(0.35f, 0.85f, 0.6f * threads + 0.4f * drops + 0.25f * jet);
      image.set(x, y, {glm::mix(hex(0x9fd4f0), hex(0xffffff), alpha), alpha});
    }
  return image;
}

// What years leave on everything painted: stains, scratches, and what the rain has washed down. Colours are
// multiplied by it.
Image wear_and_tear() {
  constexpr int SIZE = 512;
  Image image(SIZE, SIZE);
  image.quality = 88;
  for (int y = 0; y < SIZE; y++)
    for (int x = 0; x < SIZE; x++) {
      const float u = float(x) / SIZE, v = float(y) / SIZE;
      const auto patches = [&](int count, std::uint32_t seed) {
        return layered_noise(u * float(count), v * float(count), count, 4, seed);
      };
      const float drips = layered_noise(u * 64, v * 3, 64, 3, 251);
      const float washed = step_between(0.45f, 0.7f, patches(3, 255)) * step_between(0.45f, 0.8f, drips),
                  rusty = step_between(0.56f, 0.74f, patches(5, 257)) * step_between(0.35f, 0.7f, drips),
                  chipped = step_between(0.74f, 0.78f, patches(40, 253));
      const float light =
          1 - 0.10f * patches(96, 259) - 0.20f * patches(4, 261) - 0.12f * washed - 0.08f * chipped;
      const glm::vec3 colour =
          glm::mix(glm::vec3(1.0f, 0.99f, 0.97f), glm::vec3(0.84f, 0.72f, 0.6f), 0.4f * rusty);
      image.set(x, y, {colour * light, 1});
    }
  return image;
}

using glm::vec2;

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

Model paint_surfaces() {
  Model model;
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
        m.name = "asphalt", m.roughness = 0.69f, wear(model, m, relief(1024, 2, asphalt));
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
      case Look::terrazzo:
        m.name = "terrazzo", m.roughness = 1, wear(model, m, relief(512, 1, terrazzo));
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
      case Look::spray:
        m.name = "spray", m.roughness = 0.2f, m.glow = {0.10f, 0.20f, 0.28f};
        m.albedo = m.glow_map = model.add(falling_water());
        m.alpha = Material::Alpha::blend, m.double_sided = true;
        break;
      default:
        break;
    }
    model.add(std::move(m));
  }
  return model;
}

// Two walls have theirs already, as the game also builds with them.
void name_pictures(Model& model) {
  for (const Material& m : model.materials) {
    std::string path = "Art/Street/" + m.name;
    if (m.name == "brick") path = "Art/Block01/Textures/red_brick_03";
    if (m.name == "concrete") path = "Art/Block01/Textures/concrete_wall_006";
    const auto name = [&](int picture, const char* what) {
      if (picture >= 0) model.images[std::size_t(picture)].file = path + what + ".webp";
    };
    name(m.glow_map, "_Light"), name(m.albedo, "_Diffuse"), name(m.normal, "_nor_gl"), name(m.orm, "_Rough");
  }
}

}  // namespace

const Model& painted_surfaces() {
  static const Model PAINTED = [] {
    Model model = paint_surfaces();
    name_pictures(model);
    return model;
  }();
  return PAINTED;
}

}  // namespace zrv::assets
