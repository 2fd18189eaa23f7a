// What stands in the sky above every map: see Environment::Heavens for what the colours mean.
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "assets/lib/noise.h"
#include "assets/paint/pictures.h"
#include "assets/paint/relief.h"

namespace zrv::assets {
namespace {

constexpr int SIDE = 1024;

struct Cloud {
  float light, cover;
};

// Clouds lie in one layer, so they draw together towards the horizon.
Cloud cloud_at(glm::vec3 d) {
  constexpr int PERIOD = 64;
  const glm::vec2 at = glm::vec2(d.x, d.z) / (d.y + 0.16f) * 1.15f + 31.0f;
  const glm::vec2 bent = at + 0.9f * glm::vec2(layered_noise(at.x * 0.8f, at.y * 0.8f, PERIOD, 3, 201),
                                               layered_noise(at.x * 0.8f, at.y * 0.8f, PERIOD, 3, 203));
  // The wind has drawn the clouds out.
  const float mass = layered_noise(bent.x * 0.7f, bent.y * 1.25f, PERIOD, 5, 205);
  const float fine = layered_noise(bent.x * 3.1f, bent.y * 4.4f, PERIOD, 4, 207);
  const float body = mass + 0.16f * (fine - 0.5f);
  const float cover = step_between(0.44f, 0.66f, body);
  // The city lights them from below: the thicker, the brighter, with dark folds.
  const float fold = step_between(0.35f, 0.8f, layered_noise(bent.x * 1.7f, bent.y * 2.6f, PERIOD, 4, 209));
  return {cover * (0.35f + 0.65f * fold) * (0.7f + 0.3f * body), cover};
}

void add_star(Image& image, glm::vec2 at, float size, float strength) {
  for (int y = int(at.y) - 2; y <= int(at.y) + 2; y++)
    for (int x = int(at.x) - 2; x <= int(at.x) + 2; x++) {
      glm::vec4 c = image.get(x, y);
      const float away = glm::distance(glm::vec2(x, y), at);
      c.b = std::min(1.0f, c.b + strength * std::exp(-away * away / (size * size)));
      image.set(x, y, c);
    }
}

}  // namespace

void paint_sky(Output& out) {
  Image image(SIDE, SIDE);
  for (int y = 0; y < SIDE; y++)
    for (int x = 0; x < SIDE; x++) {
      const glm::vec2 at = (glm::vec2(x, y) + 0.5f) / float(SIDE) * 2.0f - 1.0f;
      const float square = std::min(glm::dot(at, at), 1.0f);
      const Cloud cloud =
          cloud_at({at.x * 2 / (1 + square), (1 - square) / (1 + square), at.y * 2 / (1 + square)});
      image.set(x, y, {cloud.light, cloud.cover, 0, 1});
    }
  for (int i = 0; i < 1100; i++) {
    const glm::vec2 at = glm::vec2(hash01(i, 1, 211), hash01(i, 2, 211)) * float(SIDE);
    const float bright = std::pow(hash01(i, 3, 211), 7.0f);
    add_star(image, at, 0.55f + 0.5f * bright, 0.12f + 0.88f * bright);
  }
  out.write("Art/Sky/night.webp", webp(image));
}

}  // namespace zrv::assets
