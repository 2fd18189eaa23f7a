#include <algorithm>
#include <cmath>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"

namespace zrv::assets {

Pieces undertow_costume(const Build& b) {
  Pieces out = suit(b);
  const Field globe = ellipsoid({0, 1.715f, 0.0f}, {0.150f, 0.155f, 0.155f});
  const Field ports =
      joined({capsule({0, 1.712f, 0.10f}, {0, 1.712f, 0.162f}, 0.074f, 0.070f),
              mirrored(capsule({0.10f, 1.72f, 0.01f}, {0.160f, 1.72f, 0.015f}, 0.046f, 0.044f)),
              capsule({0, 1.80f, 0.02f}, {0, 1.872f, 0.045f}, 0.040f, 0.036f)},
             0.0f);
  Piece helmet = on_head(joined({globe, ports}, 0.012f), above(1.575f), top_light, 900, 0.01f);
  paint(
      helmet.shell,
      [](glm::vec3 p) {
        const float front = std::max(std::hypot(p.x, p.y - 1.712f) - 0.058f, 0.15f - p.z),
                    side = std::max(std::hypot(p.z - 0.012f, p.y - 1.72f) - 0.034f, 0.150f - std::abs(p.x));
        return std::min(front, side);
      },
      lamp);
  out.push_back(std::move(helmet));
  const Field ring = ring_around_neck({0, 1.560f, 0.0f}, 0.135f, 0.135f, 0.026f, 0.0f);
  out.push_back(sewn(ring, EVERYWHERE, top_light, 300, 0, HEAD));
  // A breastplate with its bolts, and two bottles behind.
  const Field plate = grown(torso(b, 0.010f), 0.020f);
  out.push_back(sewn(plate, within({above(1.235f), below(1.545f), outside(sleeve_from(0.20f))}), top_light,
                     520, 0.02f));
  const Field bottles =
      joined({mirrored(capsule({0.072f, 1.08f, -0.20f}, {0.072f, 1.42f, -0.21f}, 0.064f, 0.064f)),
              capsule({-0.05f, 1.50f, -0.20f}, {0.05f, 1.50f, -0.20f}, 0.022f, 0.022f)},
             0.01f);
  out.push_back(sewn(bottles, EVERYWHERE, metal, 380, 0, BACK));
  return out;
}

}  // namespace zrv::assets
