#include "assets/people/cloth.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <vector>

#include "assets/lib/noise.h"
#include "assets/paint/canvas.h"

namespace zrv::assets {
namespace {

constexpr int SIZE = 512;

// A crease from one place to another, in metres on the body at rest.
struct Fold {
  glm::vec2 from, to;
  float wide, deep;
};

struct Bunch {
  glm::vec2 low, high;  // where they begin
  glm::vec2 way;        // and how far they go
  int count;
  float wide, deep;
};

// clang-format off
constexpr std::array<Bunch, 13> BUNCHES{{
    // from              to               way                count wide    deep
    {{0.020f, 0.470f}, {0.060f, 0.560f}, {0.120f, 0.020f},   6,  0.0075f, 0.9f},   // knees
    {{0.010f, 0.120f}, {0.050f, 0.250f}, {0.130f, -0.012f},  9,  0.0080f, 1.0f},   // on the shoes
    {{0.010f, 0.770f}, {0.020f, 0.830f}, {0.130f, -0.090f},  5,  0.0080f, 0.9f},   // from the crotch
    {{0.050f, 0.620f}, {0.120f, 0.720f}, {0.050f, -0.110f},  4,  0.0100f, 0.5f},
    {{0.030f, 0.280f}, {0.120f, 0.420f}, {0.045f, -0.100f},  4,  0.0110f, 0.5f},
    {{0.000f, 0.870f}, {0.060f, 1.020f}, {0.150f, 0.030f},   8,  0.0095f, 0.8f},   // over the belt
    {{0.080f, 1.020f}, {0.150f, 1.200f}, {-0.070f, -0.090f}, 6,  0.0110f, 0.6f},
    {{0.160f, 1.300f}, {0.200f, 1.380f}, {-0.130f, -0.070f}, 6,  0.0090f, 1.0f},   // from the armpits
    {{0.150f, 1.400f}, {0.200f, 1.500f}, {-0.020f, -0.120f}, 4,  0.0090f, 0.7f},
    {{0.190f, 1.360f}, {0.270f, 1.420f}, {0.070f, 0.090f},   5,  0.0090f, 0.8f},   // upper arms
    {{0.410f, 1.365f}, {0.520f, 1.380f}, {0.020f, 0.120f},   9,  0.0075f, 1.0f},   // elbows
    {{0.560f, 1.370f}, {0.690f, 1.380f}, {0.016f, 0.110f},   9,  0.0080f, 0.9f},   // wrists
    {{0.280f, 1.380f}, {0.380f, 1.440f}, {0.100f, 0.020f},   4,  0.0100f, 0.5f},
}};
// clang-format on

std::vector<Fold> folds() {
  std::vector<Fold> all;
  std::uint32_t seed = 100;
  for (const Bunch& bunch : BUNCHES) {
    ++seed;
    for (int i = 0; i < bunch.count; ++i) {
      const auto dice = [&](int which) { return hash01(i, which, seed); };
      const float along = (static_cast<float>(i) + 0.7f * dice(1)) / static_cast<float>(bunch.count);
      const glm::vec2 from = glm::mix(bunch.low, bunch.high, glm::vec2(dice(2), along));
      const glm::vec2 across = bunch.high.x - bunch.low.x > bunch.high.y - bunch.low.y
                                   ? glm::mix(bunch.low, bunch.high, glm::vec2(along, dice(2)))
                                   : from;
      const glm::vec2 way =
          bunch.way * (0.55f + 0.6f * dice(3)) + 0.018f * glm::vec2(dice(4) - 0.5f, dice(5) - 0.5f);
      all.push_back(
          {across, across + way, bunch.wide * (0.7f + 0.7f * dice(6)), bunch.deep * (0.5f + 0.5f * dice(7))});
    }
  }
  return all;
}

// How high the crease stands: 1 on its ridge. It fades towards both ends and falls off steeper on its lower
// side.
float height_of(const Fold& fold, glm::vec2 at) {
  const glm::vec2 way = fold.to - fold.from;
  const float t = std::clamp(glm::dot(at - fold.from, way) / glm::dot(way, way), 0.0f, 1.0f);
  const glm::vec2 bow = glm::vec2(-way.y, way.x) * (0.35f * t * (1 - t));
  const glm::vec2 aside = at - (fold.from + way * t + bow);
  const float below = aside.y < 0 ? 1.5f : 1.0f, d = glm::length(aside) * below / fold.wide;
  return fold.deep * std::exp(-d * d) * std::sqrt(std::max(0.0f, 4 * t * (1 - t) + 0.05f));
}

// The lines along which trousers and tops are sewn, as far as they are seen from the front and the back.
void sew(Image& image) {
  const auto at = [](float x, float y) {
    return glm::vec2(x / CLOTH_WIDE, 1 - y / CLOTH_HIGH) * float(SIZE);
  };
  const glm::vec4 thread(0.55f, 0.0f, 1.0f, 1.0f);
  const auto seam = [&](std::vector<glm::vec2> points, float wide) {
    for (glm::vec2& p : points) p = at(p.x, p.y);
    fill(image, line(std::move(points), wide), thread);
  };
  seam({{0.176f, 1.30f}, {0.168f, 1.38f}, {0.160f, 1.50f}}, 2.2f);  // where sleeves begin
  seam({{0.00f, 0.862f}, {0.20f, 0.862f}}, 1.6f);                   // hems
  seam({{0.690f, 1.36f}, {0.690f, 1.50f}}, 2.0f);
  seam({{0.02f, 0.142f}, {0.17f, 0.142f}}, 1.6f);
  seam({{0.085f, 0.838f}, {0.098f, 0.785f}, {0.150f, 0.755f}}, 1.8f);  // pockets
  seam({{0.0f, 0.838f}, {0.0f, 0.740f}}, 2.0f);                        // the fly
}

void print(Image& image) {
  const glm::vec2 middle(glm::vec2(PRINT_LEFT, PRINT_TOP) + PRINT_SIZE / 2);
  const float unit = PRINT_SIZE * float(SIZE) / 2;  // half the print
  const auto at = [&](float x, float y) { return middle * float(SIZE) + glm::vec2(x, y) * unit; };
  const glm::vec4 ink(1, 1, 0, 1), bare(1);
  const Lettering letters;
  // A crown over the street's name, in a ring that the letters break.
  fill(image, without(disc(at(0, 0), 0.92f * unit), disc(at(0, 0), 0.84f * unit)), ink);
  fill(image,
       polygon({at(-0.42f, -0.18f), at(-0.50f, -0.60f), at(-0.24f, -0.38f), at(0, -0.72f), at(0.24f, -0.38f),
                at(0.50f, -0.60f), at(0.42f, -0.18f)}),
       ink);
  fill(image, panel(at(-0.98f, -0.08f), at(0.98f, 0.46f)), bare);
  letters.write(image, "BLOCK 04", at(0, 0.19f), 0.42f * unit, ink);
  letters.write(image, "SOUTH SIDE", at(0, 0.62f), 0.15f * unit, ink);
}

}  // namespace

Image cloth_picture() {
  const std::vector<Fold> all = folds();
  Image image(SIZE, SIZE, glm::vec4(1));
  image.quality = 72;
  for (int y = 0; y < SIZE; ++y)
    for (int x = 0; x < SIZE; ++x) {
      const glm::vec2 at((float(x) + 0.5f) / SIZE * CLOTH_WIDE, (1 - (float(y) + 0.5f) / SIZE) * CLOTH_HIGH);
      if (at.x > 0.24f && at.y < 1.33f) continue;
      float high = 0.42f + 0.16f * layered_noise(at.x * 20, at.y * 14, 64, 2, 81);
      for (const Fold& fold : all) high += 0.42f * height_of(fold, at);
      image.set(x, y, {std::min(high, 1.0f), 1, 1, 1});
    }
  sew(image);
  print(image);
  return image;
}

}  // namespace zrv::assets
