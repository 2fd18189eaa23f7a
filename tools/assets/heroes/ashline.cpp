#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

constexpr Fabric EMBER{0xff5510, LIGHT, 0.25f}, RED{0xb8281c, ENAMEL}, BRASS{0xc9a25a, STEEL},
    IRON{0x6d7074, STEEL}, STRAP{0x4a3020, LEATHER};

Field mask() {
  return joined({grown(casque(0.0f), 0.009f), ellipsoid({0, 1.665f, 0.106f}, {0.012f, 0.030f, 0.016f})},
                0.02f);
}

// What is behind the mask shows.
void cracks(Mesh& out) {
  const Field face = mask();
  draw(out, face,
       {{-0.022f, 1.796f}, {-0.030f, 1.770f}, {-0.018f, 1.748f}, {-0.034f, 1.722f}, {-0.030f, 1.705f}},
       0.0036f, EMBER);
  draw(out, face,
       {{-0.036f, 1.690f}, {-0.044f, 1.668f}, {-0.030f, 1.648f}, {-0.040f, 1.622f}, {-0.026f, 1.596f}},
       0.0036f, EMBER);
  draw(out, face, {{-0.030f, 1.648f}, {-0.008f, 1.640f}, {0.004f, 1.622f}}, 0.0022f, EMBER);
}

// In a belt across the chest; the last one is lit.
void flares(Mesh& out) {
  for (int i = 0; i < 6; ++i) {
    const float t = static_cast<float>(i) / 5;
    const glm::vec3 at(std::lerp(-0.115f, 0.105f, t), std::lerp(1.12f, 1.37f, t),
                       0.142f + 0.018f * std::sin(3.1f * t));
    const Forge chest{out, "UpperChest", glm::rotate(glm::translate(glm::mat4(1), at), 0.75f, {0, 0, 1})};
    chest.put(cylinder(0.0145f, 0.085f, 7), RED, {0, -0.04f, 0}, 1.2f);
    chest.put(cylinder(0.0160f, 0.018f, 7), i == 5 ? EMBER : BRASS, {0, 0.042f, 0}, 1.2f);
    chest.put(box({0.052f, 0.030f, 0.018f}), STRAP);
  }
}

// Fuel in the middle of the staff, a cage around the fire at its end.
void beacon(const Forge& hand) {
  for (const float y : {-0.115f, 0.115f})
    hand.put(bevelled_box({0.300f, 0.022f, 0.158f}, 0.006f), IRON, {0, y, 0});
  for (const float side : {-1.0f, 1.0f})
    for (const float x : {-0.08f, 0.0f, 0.08f})
      hand.put(box({0.030f, 0.120f, 0.010f}), IRON, {x, 0, side * 0.0725f});
  hand.put(cone(0.058f, 0.085f, 0.06f, 8), IRON, {0, 0.27f, 0});
  hand.put(ball({0.058f, 0.095f, 0.058f}, 8, 5), EMBER, {0, 0.40f, 0});
  for (int i = 0; i < 5; ++i) {
    const float a = glm::two_pi<float>() * static_cast<float>(i) / 5, c = std::cos(a), d = std::sin(a);
    const Path rod{
        {0.080f * c, 0.32f, 0.080f * d}, {0.098f * c, 0.41f, 0.098f * d}, {0.030f * c, 0.53f, 0.030f * d}};
    hand.put(pipe(rod, 0.008f, 4), IRON);
  }
}

}  // namespace

const Drape& ashline_cape() {
  static const Drape CAPE{.cloth = folds(skirt(0.24f, 0.13f, 0.20f), 0.016f),
                          .from = "UpperChest",
                          .top = 1.38f,
                          .low = 0.36f,
                          .middle = 0,
                          .around = {-1.15f, -0.4f, 0.4f, 1.15f},
                          .links = 3};
  return CAPE;
}

Pieces ashline_costume(const Build& b) {
  Pieces out = suit(b, bottom_dark, bottom);
  out.push_back(over_head(casque(0.0f), above(1.50f), inner, 300));
  Piece worn =
      on_head(mask(), within({rows(1.585f, 1.80f), columns(0, 0.080f), ahead()}), top_light, 300, 0.012f);
  const auto eyes = [](float wide, float high) {
    return Region([=](glm::vec3 p) {
      const float x = (std::abs(p.x) - 0.036f) / wide,
                  y = (p.y - 1.698f - 0.35f * (std::abs(p.x) - 0.036f)) / high;
      return (std::sqrt(x * x + y * y) - 1) * 0.01f;
    });
  };
  paint(worn.shell, eyes(0.030f, 0.020f), shoe_light);  // sooty around them
  paint(worn.shell, eyes(0.020f, 0.008f), lamp);
  out.push_back(std::move(worn));
  out.push_back(over_head(hood(1.0f), within({outside(hood_opening()), above(1.50f)}), top, 620, 0.02f));
  const Region mantle = [](glm::vec3 p) { return 1.395f - 0.16f * std::abs(p.x) - p.y; };
  out.push_back(sewn(grown(torso(b, 0.010f), 0.026f),
                     within({mantle, below(1.60f), outside(sleeve_from(0.285f))}), top, 420, 0.016f));
  // Burnt off below, and still burning.
  const auto burnt = [](float above_it) {
    return Region([above_it](glm::vec3 p) {
      const float a = std::atan2(std::abs(p.x), -p.z) * 7.0f,
                  teeth = std::abs(std::fmod(a, 2.0f) - 1) + 0.4f * std::sin(a * 2.7f);
      return p.y - 0.34f - 0.075f * teeth - above_it;
    });
  };
  const Region cape_cut =
      within({outside([](glm::vec3 p) { return std::max(-0.045f - p.z, std::abs(p.x) - 0.40f); }),
              outside(burnt(0)), below(1.56f)});
  const Field& cloth = ashline_cape().cloth;
  Piece cape = sewn(cloth, cape_cut, top, 1250, 0.012f, COAT);
  Piece inside = lining(cloth, within({cape_cut, below(1.40f)}), top_dark, 420, COAT);
  for (Piece* side : {&cape, &inside}) {
    paint(side->shell, burnt(0.10f), shoe_light);
    paint(side->shell, burnt(0.020f), lamp);
  }
  out.push_back(draped(std::move(cape), ashline_cape()));
  out.push_back(draped(std::move(inside), ashline_cape()));
  return out;
}

Mesh ashline_gear(const glm::mat4& bar) {
  Mesh out;
  cracks(out);
  flares(out);
  beacon({out, "RightHand", bar});
  return out;
}

}  // namespace zrv::assets
