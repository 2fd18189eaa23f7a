#include <cmath>

#include "assets/heroes/costumes.h"
#include "assets/heroes/suit.h"

namespace zrv::assets {

Pieces mural_costume(const Build& b) {
  Pieces out = suit(b, top_light, top_light);
  out.push_back(over_head(casque(-0.004f), above(1.50f), inner, 300));
  out.push_back(over_head(hood(1.06f), within({outside(hood_opening()), above(1.52f)}), top, 640, 0.02f));
  const Field lenses = mirrored(capsule({0.037f, 1.697f, 0.080f}, {0.040f, 1.697f, 0.130f}, 0.036f, 0.036f));
  Piece goggles = on_head(lenses, EVERYWHERE, inner, 180, 0);
  paint(goggles.shell, depths(0.149f, 1.0f), top_light);
  out.push_back(std::move(goggles));
  const Field filter =
      joined({ellipsoid({0, 1.620f, 0.098f}, {0.044f, 0.040f, 0.040f}),
              mirrored(capsule({0.045f, 1.605f, 0.098f}, {0.082f, 1.595f, 0.112f}, 0.026f, 0.029f))},
             0.008f);
  out.push_back(on_head(filter, EVERYWHERE, metal, 260, 0));
  // A jacket with drips down its front, and cans on the back.
  const Field jacket = torso(b, 0.028f);
  const Region drips = [](glm::vec3 p) {
    const float edge = 1.10f - 0.10f * std::abs(std::sin(p.x * 34.0f)) - 0.05f * std::sin(p.x * 15.0f + 1.0f);
    return edge - p.y;
  };
  out.push_back(sewn(jacket, within({drips, outside(neckline(1.53f, 0.3f)), outside(sleeve_from(0.52f))}),
                     top, 640, 0.014f));
  const Field cans = mirrored(capsule({0.062f, 1.13f, -0.185f}, {0.062f, 1.38f, -0.195f}, 0.055f, 0.055f));
  Piece tanks = sewn(cans, EVERYWHERE, metal, 260, 0, BACK);
  paint(tanks.shell, rows(1.19f, 1.32f), top_light);
  out.push_back(std::move(tanks));
  return out;
}

}  // namespace zrv::assets
