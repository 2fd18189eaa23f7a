/*
 * Recolours one texel of a stock picture for a Look, choosing the rule by the material's ending:
 * hair alone, head, or the body as the remaining case. Skin is recognised by its likeness to the
 * stock colour, the rest by brightness and height.
 */
#include "assets/people/look.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "assets/lib/image.h"

namespace zrv::assets {
namespace {

float smoothstep(float from, float to, float v) {
  const float t = std::clamp((v - from) / (to - from), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}

// The floor keeps black texels from dividing by zero.
float sum(glm::vec3 c) {
  return std::max(c.x + c.y + c.z, 0.001f);
}

glm::vec3 linear(std::uint32_t colour) {
  return to_linear(hex(colour));
}

}  // namespace

float skin_share(glm::vec3 texel, glm::vec3 stock) {
  // Dividing by the sum removes brightness, so shaded skin keeps its hue; brightness is then
  // limited separately and more loosely.
  const float hue = glm::distance(texel / sum(texel), stock / sum(stock)),
              light = std::abs(sum(texel) - sum(stock)) / 3;
  return (1 - smoothstep(0.04f, 0.08f, hue)) * (1 - smoothstep(0.22f, 0.38f, light));
}

glm::vec3 recoloured(glm::vec3 c, glm::vec3 at, glm::vec3 normal, std::string_view material, const Look& look,
                     glm::vec3 stock) {
  const float lum = glm::dot(c, glm::vec3(0.299f, 0.587f, 0.114f));
  const glm::vec3 skin = linear(look.skin) * std::clamp(lum / 0.42f, 0.25f, 1.6f);
  if (material.ends_with("_opacity")) return linear(look.hair) * std::clamp(lum / 0.25f, 0.3f, 1.8f);
  if (material.ends_with("_head")) {
    // High points that face up or back count as hair even where the texel looks like skin.
    const float scalp = smoothstep(1.61f, 1.68f, at.y) *
                        std::max(smoothstep(0.2f, 0.7f, normal.y), smoothstep(0.1f, 0.65f, -normal.z));
    const float bare = skin_share(c, stock) * (1 - scalp),
                dark = std::max(1 - smoothstep(0.12f, 0.3f, lum), scalp);
    const glm::vec3 hair = linear(look.hair) * std::clamp(lum / 0.18f, 0.35f, 1.8f);
    return glm::mix(glm::mix(c, hair, dark * (1 - bare)), skin, bare);
  }
  const glm::vec3 cloth =
      linear(at.y >= 0.84f ? look.top : look.bottom) * std::clamp(0.35f + 1.35f * lum, 0.2f, 1.5f);
  // Below 0.08 m the stock colour stays; from 0.13 m up the new one replaces it fully.
  return glm::mix(c, glm::mix(cloth, skin, skin_share(c, stock)), smoothstep(0.08f, 0.13f, at.y));
}

}  // namespace zrv::assets
