// Looks repaint skin and cloth apart by the hue of the stock pictures, so these have to keep them apart.
#include <gtest/gtest.h>

#include "assets/people/cast.h"
#include "assets/people/look.h"
#include "assets/people/shade.h"

namespace zrv::assets {
namespace {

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
