#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

constexpr Fabric GLASS{0x9ff2f4, LIGHT}, BRASS{0xc9a25a, STEEL}, IRON{0x6d7480, STEEL},
    BLACK{0x131519, LEATHER};

Piece hat() {
  const Field crown = limb(Axis{{0, 0, -0.008f}}, {{1.74f, 0.104f, 0.122f, 0.122f},
                                                   {1.80f, 0.098f, 0.116f, 0.116f},
                                                   {1.875f, 0.086f, 0.108f, 0.104f},
                                                   {1.90f, 0.060f, 0.080f, 0.080f}});
  const Field pinched = cut(crown, ellipsoid({0, 1.925f, 0.01f}, {0.026f, 0.050f, 0.10f}), 0.02f);
  const Field brim = [](glm::vec3 p) {
    const float r = std::hypot(p.x / 0.200f, (p.z + 0.004f) / 0.215f);
    const float y = p.y - 1.752f - 0.05f * (p.x * p.x) / 0.04f + 0.12f * std::max(0.0f, p.z - 0.08f);
    return std::max(std::abs(y) - 0.007f, (r - 1) * 0.2f);
  };
  Piece made = on_head(joined({pinched, brim}, 0.012f), EVERYWHERE, top, 620, 0);
  paint(made.shell, within({rows(1.766f, 1.792f), outside(sleeve_from(0.125f)), depths(-0.135f, 0.125f)}),
        inner);
  return made;
}

// Where others have a face he has the time: ten to two, which frowns.
void dial(const Forge& face) {
  const Outline rim{{0.070f, 0}, {0.092f, 0.006f}, {0.094f, 0.036f}, {0.085f, 0.042f}, {0.083f, 0.034f}};
  face.put(lathe(rim, 20), BRASS);
  face.put(lathe(Outline{{0.084f, 0.035f}, {0, 0.037f}}, 20), GLASS);
  const auto mark = [&](float hour, float from, float to, float wide) {
    const glm::mat4 turned = glm::rotate(glm::mat4(1), -hour * glm::two_pi<float>() / 12, {0, 1, 0});
    face.put(box({wide, 0.004f, to - from}), BLACK, glm::translate(turned, {0, 0.038f, -(from + to) / 2}), 4);
  };
  for (int hour = 0; hour < 12; ++hour)
    mark(static_cast<float>(hour), hour % 3 ? 0.068f : 0.060f, 0.077f, hour % 3 ? 0.005f : 0.009f);
  mark(1.85f, -0.012f, 0.046f, 0.013f);
  mark(10, -0.012f, 0.058f, 0.009f);
}

// Off some roof.
void searchlight(const Forge& hand) {
  const Outline drum{{0.050f, 0.270f}, {0.078f, 0.300f}, {0.120f, 0.360f}, {0.124f, 0.460f},
                     {0.136f, 0.464f}, {0.136f, 0.490f}, {0.122f, 0.492f}, {0.116f, 0.470f}};
  hand.put(lathe(drum, 14), IRON);
  hand.put(lathe(Outline{{0.119f, 0.468f}, {0.070f, 0.484f}, {0, 0.490f}}, 14), GLASS);
  for (const float z : {-0.06f, 0.0f, 0.06f})
    hand.put(box({0.26f - std::abs(z) * 0.6f, 0.012f, 0.009f}), BLACK, {0, 0.496f, z});
  const Path handle{{0.11f, 0.345f, 0}, {0.178f, 0.350f, 0}, {0.178f, 0.450f, 0}, {0.13f, 0.455f, 0}};
  hand.put(pipe(handle, 0.011f, 5), BLACK);
}

}  // namespace

const Drape& nightshift_coat() {
  static const Drape TAILS{.cloth = folds(skirt(0.34f, 0.11f, 0.14f), 0.008f),
                           .from = "Hips",
                           .top = 0.96f,
                           .low = 0.38f,
                           .middle = 0,
                           .around = {-2.7f, -2.0f, -1.1f, -0.35f, 0.35f, 1.1f, 2.0f, 2.7f},
                           .links = 2};
  return TAILS;
}

Pieces nightshift_costume(const Build& b) {
  Pieces out = suit(b);
  out.push_back(over_head(casque(-0.006f), above(1.50f), inner, 300));
  out.push_back(hat());
  const Region open = [](glm::vec3 p) {
    const float half = 0.012f + 0.22f * std::max(0.0f, 0.95f - p.y) + 0.30f * std::max(0.0f, p.y - 1.18f);
    return std::max(std::abs(p.x) - half, -p.z);
  };
  const Field &cloth = nightshift_coat().cloth,
              jacket = joined({cloth, sleeves(b, {0.024f, 0.032f, 0.036f})}, 0.03f);
  out.push_back(sewn(jacket, within({outside(open), rows(0.93f, 1.50f), outside(sleeve_from(0.60f))}), top,
                     700, 0.016f, {{{-0.78f, 0.80f, -0.34f}, {0.78f, 1.62f, 0.30f}}, 0.012f}));
  const Region tails = within({outside(open), rows(0.38f, 0.97f)});
  out.push_back(draped(sewn(cloth, tails, top, 420, 0.016f, COAT), nightshift_coat()));
  out.push_back(draped(lining(cloth, tails, top_dark, 260, COAT), nightshift_coat()));
  const Field collar = limb(
      Axis{{0, 0, -0.02f}},
      {{1.40f, 0.118f, 0.085f, 0.118f}, {1.56f, 0.118f, 0.095f, 0.105f}, {1.66f, 0.132f, 0.100f, 0.118f}});
  out.push_back(sewn(collar, within({rows(1.41f, 1.635f), outside([](glm::vec3 p) {
                                       return std::max(0.02f - p.z, std::abs(p.x) - 0.07f);
                                     })}),
                     top_light, 240, 0.012f, HEAD));
  return out;
}

Mesh nightshift_gear(const glm::mat4& bar) {
  Mesh out;
  const glm::mat4 front = glm::translate(glm::mat4(1), {0, 1.662f, 0.078f});
  dial({out, "Head", glm::rotate(front, glm::half_pi<float>(), {1, 0, 0})});
  searchlight({out, "RightHand", bar});
  return out;
}

}  // namespace zrv::assets
