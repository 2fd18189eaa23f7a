// Surfaces of weapon skins: colour, relief, and the map of corners, roughness and metal. All of them tile.
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <string>

#include "assets/groups.h"
#include "assets/lib/noise.h"

namespace zrv::assets {
namespace {

// Must stay a power of two: write_set wraps coordinates with a mask, where -1 & 255 is 255.
constexpr int SIZE = 256;

// The patterns fill this by position, so the order of the fields matters to each of them.
struct Texel {
  glm::vec3 colour{0.5f};  // as stored
  // The normal comes from neighbours two texels apart, hence the 2 as its third part: 1 on the
  // left and 0 on the right give (1, 0, 2) before normalizing.
  float height = 0;        // in texels
  float roughness = 0.5f, metal = 0;
  float open = 1;
};

// Places run from 0 to 1.
float noise(float x, float y, int bumps, int octaves, std::uint32_t seed) {
  return layered_noise(x * static_cast<float>(bumps), y * static_cast<float>(bumps), bumps, octaves, seed);
}

// Noise that is long in x: what a brush leaves.
float brushed(float x, float y, std::uint32_t seed) {
  // Four steps in x against 128 in y make streaks 32 times as long as wide; the second layer is
  // coarser, at 8 to 1.
  return 0.6f * layered_noise(x * 4, y * 128, 128, 1, seed) +
         0.4f * layered_noise(x * 8, y * 64, 64, 2, seed + 7);
}

Texel silver(float x, float y) {
  // One streak value drives colour, relief and roughness, so the three maps agree on where a mark
  // lies.
  const float streak = brushed(x, y, 3);
  return {glm::vec3(0.80f, 0.81f, 0.83f) * (0.92f + 0.10f * streak), streak * 0.35f, 0.30f + 0.14f * streak,
          1};
}

Texel gold(float x, float y) {
  const float dent = noise(x, y, 9, 2, 11);
  return {glm::vec3(0.96f, 0.76f, 0.36f) * (0.90f + 0.14f * dent), dent * 3.0f, 0.20f + 0.12f * dent, 1};
}

// Dark steel with cuts that lay bright metal open.
Texel scratched(float x, float y) {
  Texel t{glm::vec3(0.36f, 0.37f, 0.39f) * (0.85f + 0.3f * noise(x, y, 12, 3, 21)), 0, 0.52f, 0.9f};
  for (int i = 0; i < 46; ++i) {
    // Everything about a cut is hashed from its number, so each run gives the same picture. Every
    // fifth is turned by a further 1.2 radians and crosses the rest.
    const float angle = (hash01(i, 1, 5) - 0.5f) * 1.6f + (i % 5 == 0 ? 1.2f : 0.0f),
                length = 0.06f + 0.28f * hash01(i, 2, 5);
    // Cuts run on around the edges, so that none ends at the seam.
    const float dx = std::remainder(x - hash01(i, 3, 5), 1.0f),
                dy = std::remainder(y - hash01(i, 4, 5), 1.0f);
    const float along = dx * std::cos(angle) + dy * std::sin(angle),
                aside = dy * std::cos(angle) - dx * std::sin(angle);
    // Full strength on the centre line, nothing from 0.0045 away, a little over one texel. The
    // ends fade over the last 0.03. As along is measured both ways from the middle, a cut is twice
    // length long.
    const float cut = std::max(0.0f, 1 - std::abs(aside) / 0.0045f) *
                      std::clamp((length - std::abs(along)) / 0.03f, 0.0f, 1.0f);
    t.colour = glm::mix(t.colour, glm::vec3(0.74f, 0.75f, 0.77f), 0.8f * cut);
    // Crossing cuts add up in depth, while colour and roughness only draw nearer to those of bare
    // metal.
    t.height -= 1.2f * cut;
    t.roughness = std::lerp(t.roughness, 0.30f, cut);
  }
  return t;
}

// Cloth of flat cords: each passes over two and under two.
Texel carbon(float x, float y) {
  constexpr int CORDS = 16;
  const float u = x * CORDS, v = y * CORDS;
  const int i = static_cast<int>(u), j = static_cast<int>(v);
  // The pattern moves on by one cell per row: across for i = 0 and 1 in row 0, for i = 0 and 3 in
  // row 1. It repeats every four cells, so CORDS must be a multiple of four to tile.
  const bool across = ((i + j) & 3) < 2;
  // a runs from 0 to 1 over the width of the cord on top; round is 0 at its edges and 1 in the
  // middle, like half a circle.
  const float a = (across ? v : u) - std::floor(across ? v : u),
              round = std::sqrt(std::max(0.0f, 1 - (2 * a - 1) * (2 * a - 1)));
  const float thread = 0.5f + 0.5f * std::sin((across ? v : u) * 6.2831853f * 5);
  const float light = (across ? 0.17f : 0.11f) * (0.6f + 0.4f * round) + 0.02f * thread;
  return {glm::vec3(light, light, light * 1.05f), round * 1.6f, 0.34f, 0.15f, 0.7f + 0.3f * round};
}

Texel marble(float x, float y) {
  const float warp = noise(x, y, 4, 4, 31);
  // Veins lie where the sine crosses zero. Whole turns in x and y let them meet at the seams, so
  // keep those factors whole.
  const float vein = 1 - std::abs(std::sin((x + y * 2) * 6.2831853f + warp * 9));
  // The ninth power thins them: 0.9 becomes 0.39, but 0.5 only 0.002.
  const float line = std::pow(vein, 9.0f) * (0.4f + 0.6f * noise(x, y, 6, 2, 32));
  const glm::vec3 stone = glm::vec3(0.91f, 0.90f, 0.88f) * (0.93f + 0.09f * noise(x, y, 5, 4, 33));
  return {glm::mix(stone, glm::vec3(0.42f, 0.43f, 0.47f), 0.75f * line), -0.2f * line, 0.16f, 0};
}

// Even paint for patterns that bring their own colours.
Texel paint(float x, float y) {
  const float grain = noise(x, y, 64, 2, 41), cloud = noise(x, y, 6, 3, 42);
  return {glm::vec3(0.78f + 0.05f * cloud + 0.03f * grain), 0.4f * grain, 0.50f + 0.1f * cloud, 0};
}

// The name becomes part of the file names.
struct Set {
  const char* name;
  Texel (*at)(float x, float y);
};
constexpr Set SETS[] = {{"silver", silver}, {"scratched", scratched}, {"gold", gold},
                        {"carbon", carbon}, {"marble", marble},       {"paint", paint}};

void write_set(Output& out, const Set& set) {
  std::vector<Texel> texels;
  for (int y = 0; y < SIZE; ++y)
    for (int x = 0; x < SIZE; ++x)
      texels.push_back(set.at((static_cast<float>(x) + 0.5f) / SIZE, (static_cast<float>(y) + 0.5f) / SIZE));
  // Neighbours wrap around the edges, so the relief has no seam where the pattern itself has none.
  const auto at = [&](int x, int y) -> const Texel& {
    return texels[static_cast<std::size_t>((y & (SIZE - 1)) * SIZE + (x & (SIZE - 1)))];
  };
  Image albedo(SIZE, SIZE), normal(SIZE, SIZE), orm(SIZE, SIZE);
  albedo.quality = normal.quality = orm.quality = 90;
  for (int y = 0; y < SIZE; ++y)
    for (int x = 0; x < SIZE; ++x) {
      const Texel& t = at(x, y);
      // Picture rows run down, green runs up.
      const glm::vec3 n = glm::normalize(
          glm::vec3(at(x - 1, y).height - at(x + 1, y).height, at(x, y + 1).height - at(x, y - 1).height, 2));
      albedo.set(x, y, glm::vec4(t.colour, 1));
      normal.set(x, y, glm::vec4(n * 0.5f + 0.5f, 1));
      // Red holds open, green roughness, blue metal.
      orm.set(x, y, {t.open, t.roughness, t.metal, 1});
    }
  const std::string stem = std::string("Art/Skins/") + set.name;
  out.write(stem + "_albedo.webp", webp(albedo));
  out.write(stem + "_normal.webp", webp(normal));
  out.write(stem + "_orm.webp", webp(orm));
}

}  // namespace

void make_skins(Output& out) {
  for (const Set& set : SETS) write_set(out, set);
}

}  // namespace zrv::assets
