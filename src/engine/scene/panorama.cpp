#include "engine/scene/panorama.h"

#include <cmath>
#include <numbers>

#include <glm/common.hpp>

namespace zrv {
namespace {

float on_screen(float light) {
  return light <= 0.0031308f ? light * 12.92f : 1.055f * std::pow(light, 1.0f / 2.4f) - 0.055f;
}

}  // namespace

TexturePtr make_panorama(const std::function<Vec3f(const Vec3f&)>& light, float brightest, int height) {
  constexpr float PI_F = std::numbers::pi_v<float>;
  Image image(2 * height, height, 3);
  const auto side = static_cast<float>(height);
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < image.width; ++x) {
      const float turn = ((static_cast<float>(x) + 0.5f) / side - 1.0f) * PI_F;
      const float down = (static_cast<float>(y) + 0.5f) / side * PI_F;
      const Vec3f direction(std::sin(turn) * std::sin(down), std::cos(down),
                            -std::cos(turn) * std::sin(down));
      const Vec3f seen = light(direction) / brightest;
      image.set_color(x, y, {on_screen(seen.r), on_screen(seen.g), on_screen(seen.b)});
    }
  return std::make_shared<Texture>(std::move(image), Texture::Options{.repeat = true}, "panorama");
}

float Panes::at(float angle) const {
  const float place = (angle - first) / apart, number = std::floor(place);
  if (number < 0.0f || number >= static_cast<float>(count)) return 0.0f;
  const float soft = 0.12f * size, from_edge = (place - number) * apart;
  return glm::smoothstep(0.0f, soft, from_edge) * (1.0f - glm::smoothstep(size - soft, size, from_edge));
}

}  // namespace zrv
