#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "assets/heroes/costumes.h"
#include "assets/heroes/fabric.h"
#include "assets/heroes/suit.h"

namespace zrv::assets {

Pieces switchyard_costume(const Build& b) {
  Pieces out = suit(b);
  Piece face = over_head(casque(0.0f), above(1.50f), inner, 320);
  out.push_back(std::move(face));
  out.push_back(
      on_head(grown(casque(0.0f), 0.012f), within({rows(1.655f, 1.735f), ahead()}), lamp, 160, 0.012f));
  // A helmet with a brim all round and a ridge.
  const Field shell = joined({ellipsoid({0, 1.765f, -0.012f}, {0.112f, 0.092f, 0.132f}),
                              rounded_box({0, 1.80f, -0.02f}, {0.016f, 0.062f, 0.120f}, 0.014f)},
                             0.012f);
  out.push_back(on_head(shell, above(1.752f), top, 420, 0.02f));
  const Field brim = ellipsoid({0, 1.752f, 0.006f}, {0.135f, 0.012f, 0.168f});
  out.push_back(on_head(brim, EVERYWHERE, top, 200, 0));
  // Insulators: plates on a post, smaller towards the top.
  std::vector<Field> parts;
  const glm::vec3 foot(0.185f, 1.47f, -0.03f), way = glm::normalize(glm::vec3(0.32f, 1, -0.06f));
  parts.push_back(capsule(foot, foot + way * 0.25f, 0.024f, 0.018f));
  const glm::mat4 lean = glm::rotate(glm::mat4(1), -0.31f, glm::vec3(0, 0, 1));
  for (int i = 0; i < 4; ++i) {
    const glm::vec3 at = foot + way * (0.065f + 0.052f * static_cast<float>(i));
    const float r = 0.068f - 0.003f * static_cast<float>(i);
    parts.push_back(moved(ellipsoid({0, 0, 0}, {r, 0.015f, r}), glm::translate(glm::mat4(1), at) * lean));
  }
  out.push_back(stiff(sewn(mirrored(joined(std::move(parts), 0.006f)), EVERYWHERE, top_light, 780, 0,
                           {{{-0.42f, 1.38f, -0.16f}, {0.42f, 1.80f, 0.12f}}, 0.0065f}),
                      "UpperChest"));
  // A harness over the chest.
  const Field chest = torso(b, 0.010f);
  const Region cross = [](glm::vec3 p) { return std::abs(std::abs(p.x) - 0.62f * (p.y - 1.10f)) - 0.020f; };
  out.push_back(patch(chest, within({cross, rows(0.97f, 1.46f)}), inner, 330, 0.014f));
  return out;
}

}  // namespace zrv::assets
