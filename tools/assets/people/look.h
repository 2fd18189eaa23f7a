// What the game's looks make of the stock pictures, to see and to test before the game draws it.
#pragma once

#include <cstdint>
#include <glm/vec3.hpp>
#include <string_view>

namespace zrv::assets {

struct Look {
  std::uint32_t skin = 0x8d5524, hair = 0x1b1b1b, top = 0xb3121b, bottom = 0x1f2a44;
};

// How much of a texel passes for skin, 0 to 1. `stock` is the skin's colour on the model; both linear.
float skin_share(glm::vec3 texel, glm::vec3 stock);

// `at` and `normal` belong to the rest pose; `material` by its name's ending.
glm::vec3 recoloured(glm::vec3 texel, glm::vec3 at, glm::vec3 normal, std::string_view material,
                     const Look& look, glm::vec3 stock);

}  // namespace zrv::assets
