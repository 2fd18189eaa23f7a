#include <algorithm>
#include <cmath>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"

namespace zrv::assets {

Pieces nightshift_costume(const Build& b) {
  Pieces out = suit(b);
  Piece face = over_head(casque(-0.006f), above(1.50f), inner, 340);
  paint(face.shell, within({rows(1.686f, 1.700f), columns(0.034f, 0.020f), ahead()}), lamp);
  out.push_back(std::move(face));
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
  Piece hat = on_head(joined({pinched, brim}, 0.012f), EVERYWHERE, top, 620, 0);
  paint(hat.shell, within({rows(1.766f, 1.792f), outside(sleeve_from(0.125f)), depths(-0.135f, 0.125f)}),
        inner);
  out.push_back(std::move(hat));
  const Region open = [](glm::vec3 p) {
    const float half = 0.012f + 0.22f * std::max(0.0f, 0.95f - p.y) + 0.30f * std::max(0.0f, p.y - 1.18f);
    return std::max(std::abs(p.x) - half, -p.z);
  };
  const Field coat =
      joined({folds(skirt(0.34f, 0.08f, 0.15f), 0.008f), sleeves(b, {0.024f, 0.026f, 0.022f})}, 0.03f);
  Piece worn = sewn(coat, within({outside(open), rows(0.38f, 1.50f), outside(sleeve_from(0.60f))}), top, 1000,
                    0.016f, {{{-0.78f, 0.30f, -0.34f}, {0.78f, 1.62f, 0.30f}}, 0.012f});
  out.push_back(std::move(worn));
  out.push_back(lining(folds(skirt(0.34f, 0.08f, 0.15f), 0.008f), within({outside(open), rows(0.38f, 0.95f)}),
                       top_dark, 260, COAT));
  const Field collar = limb(
      Axis{{0, 0, -0.02f}},
      {{1.45f, 0.110f, 0.090f, 0.100f}, {1.56f, 0.118f, 0.095f, 0.105f}, {1.66f, 0.132f, 0.100f, 0.118f}});
  out.push_back(sewn(collar, within({rows(1.46f, 1.635f), outside([](glm::vec3 p) {
                                       return std::max(0.02f - p.z, std::abs(p.x) - 0.07f);
                                     })}),
                     top_light, 240, 0.012f, HEAD));
  return out;
}

}  // namespace zrv::assets
