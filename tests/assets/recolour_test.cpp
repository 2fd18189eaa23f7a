// Looks repaint skin and cloth apart by the hue of the stock pictures, so these have to keep them apart.
#include <gtest/gtest.h>

#include <cmath>

#include "assets/people/cast.h"
#include "assets/people/shade.h"

namespace zrv::assets {
namespace {

float smoothstep(float from, float to, float v) {
  const float t = std::clamp((v - from) / (to - from), 0.0f, 1.0f);
  return t * t * (3 - 2 * t);
}

// How much of a texel counts as skin: 0 to 1.
float skin_share(glm::vec3 texel, glm::vec3 skin) {
  const auto sum = [](glm::vec3 c) { return std::max(c.x + c.y + c.z, 0.001f); };
  const glm::vec3 gap = texel / sum(texel) - skin / sum(skin);
  const float hue = std::sqrt(gap.x * gap.x + gap.y * gap.y + gap.z * gap.z);
  const float light = std::abs(sum(texel) - sum(skin)) / 3;
  return (1 - smoothstep(0.04f, 0.08f, hue)) * (1 - smoothstep(0.22f, 0.38f, light));
}

TEST(Recolouring, TellsSkinFromCloth) {
  for (const Person& person : people()) {
    const glm::vec3 skin = to_linear(hex(person.face.skin));
    for (const float open : {0.4f, 0.7f, 1.0f})
      EXPECT_GT(skin_share(skin * light_of(open), skin), 0.95f) << person.name;
    for (const std::uint32_t colour : person.colours)
      for (const float open : {0.2f, 0.6f, 1.0f})
        EXPECT_LT(skin_share(to_linear(hex(colour)) * light_of(open), skin), 0.05f)
            << person.name << " #" << std::hex << colour;
  }
}

}  // namespace
}  // namespace zrv::assets
