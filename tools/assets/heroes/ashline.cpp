#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"
#include "assets/lib/shapes.h"

namespace zrv::assets {
namespace {

Field ashline_mask() {
  return joined({grown(casque(0.0f), 0.009f), ellipsoid({0, 1.665f, 0.106f}, {0.012f, 0.030f, 0.016f})},
                0.02f);
}

}  // namespace

Pieces ashline_costume(const Build& b) {
  Pieces out = suit(b, bottom_dark, bottom);
  out.push_back(over_head(casque(0.0f), above(1.50f), inner, 300));
  Piece mask = on_head(ashline_mask(), within({rows(1.585f, 1.80f), columns(0, 0.080f), ahead()}), top_light,
                       300, 0.012f);
  const auto eyes = [](float wide, float high) {
    return Region([=](glm::vec3 p) {
      const float x = (std::abs(p.x) - 0.036f) / wide,
                  y = (p.y - 1.698f - 0.35f * (std::abs(p.x) - 0.036f)) / high;
      return (std::sqrt(x * x + y * y) - 1) * 0.01f;
    });
  };
  paint(mask.shell, eyes(0.030f, 0.020f), shoe_light);  // sooty around them
  paint(mask.shell, eyes(0.020f, 0.008f), lamp);
  out.push_back(std::move(mask));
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
  const Field cloth = folds(skirt(0.24f, 0.13f, 0.20f), 0.016f);
  Piece cape = sewn(cloth, cape_cut, top, 1250, 0.012f, COAT);
  Piece inside = lining(cloth, within({cape_cut, below(1.40f)}), top_dark, 420, COAT);
  for (Piece* side : {&cape, &inside}) {
    paint(side->shell, burnt(0.10f), shoe_light);
    paint(side->shell, burnt(0.020f), lamp);
  }
  out.push_back(std::move(cape));
  out.push_back(std::move(inside));
  return out;
}

Mesh ashline_gear(const glm::mat4& hand) {
  constexpr Fabric EMBER{0xff5510, LIGHT}, RED{0xb8281c, ENAMEL}, BRASS{0xc9a25a, STEEL},
      IRON{0x6d7074, STEEL}, STRAP{0x4a3020, LEATHER};
  Mesh out;
  // The mask has cracked, and what is behind it shows.
  const Field mask = ashline_mask();
  const auto crack = [&](std::initializer_list<glm::vec2> way, float wide) {
    std::vector<glm::vec3> path;
    for (const glm::vec2 p : way) path.push_back(on_front(mask, p));
    forge(out, pipe(path, wide, 4), glm::mat4(1), EMBER, "Head");
  };
  crack({{-0.022f, 1.796f}, {-0.030f, 1.770f}, {-0.018f, 1.748f}, {-0.034f, 1.722f}, {-0.030f, 1.705f}},
        0.0036f);
  crack({{-0.036f, 1.690f}, {-0.044f, 1.668f}, {-0.030f, 1.648f}, {-0.040f, 1.622f}, {-0.026f, 1.596f}},
        0.0036f);
  crack({{-0.030f, 1.648f}, {-0.008f, 1.640f}, {0.004f, 1.622f}}, 0.0022f);
  // Flares in a belt across the chest; the last one is lit.
  for (int i = 0; i < 6; ++i) {
    const float t = static_cast<float>(i) / 5;
    const glm::vec3 at(std::lerp(-0.115f, 0.105f, t), std::lerp(1.12f, 1.37f, t),
                       0.142f + 0.018f * std::sin(3.1f * t));
    const glm::mat4 place = glm::rotate(glm::translate(glm::mat4(1), at), 0.75f, {0, 0, 1});
    forge(out, cylinder(0.0145f, 0.085f, 7), glm::translate(place, {0, -0.04f, 0}), RED, "UpperChest", 1.2f);
    forge(out, cylinder(0.0160f, 0.018f, 7), glm::translate(place, {0, 0.042f, 0}), i == 5 ? EMBER : BRASS,
          "UpperChest", 1.2f);
    forge(out, box({0.052f, 0.030f, 0.018f}), place, STRAP, "UpperChest");
  }
  // A beacon: fuel in the middle of the staff, a cage around the fire at its end.
  const glm::mat4 along =
      glm::rotate(hand, -glm::half_pi<float>(), {0, 0, 1});  // y leads out along the staff
  for (const float y : {-0.125f, 0.105f})
    forge(out, bevelled_box({0.300f, 0.022f, 0.158f}, 0.006f), glm::translate(along, {0, y + 0.01f, 0}), IRON,
          "RightHand");
  for (const float side : {-1.0f, 1.0f})
    for (const float x : {-0.08f, 0.0f, 0.08f})
      forge(out, box({0.030f, 0.120f, 0.010f}), glm::translate(along, {x, 0, side * 0.0725f}), IRON,
            "RightHand");
  forge(out, cone(0.058f, 0.085f, 0.06f, 8), glm::translate(along, {0, 0.27f, 0}), IRON, "RightHand");
  forge(out, ball({0.058f, 0.095f, 0.058f}, 8, 5), glm::translate(along, {0, 0.40f, 0}), EMBER, "RightHand",
        2);
  for (int i = 0; i < 5; ++i) {
    const float a = glm::two_pi<float>() * static_cast<float>(i) / 5, c = std::cos(a), d = std::sin(a);
    const std::array bar{glm::vec3(0.080f * c, 0.32f, 0.080f * d), glm::vec3(0.098f * c, 0.41f, 0.098f * d),
                         glm::vec3(0.030f * c, 0.53f, 0.030f * d)};
    forge(out, pipe(bar, 0.008f, 4), along, IRON, "RightHand");
  }
  return out;
}

}  // namespace zrv::assets
