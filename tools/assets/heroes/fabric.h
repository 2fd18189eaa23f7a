// What heroes' things are made of, as the game's hero_suit reads it from their corners.
#pragma once

#include <array>
#include <cstdint>

#include "assets/people/tailor.h"

namespace zrv::assets {

struct Fabric {
  std::uint32_t colour = 0xffffff;
  float rough = 0.9f;
  float dye = 0;  // share of the hero's colour, by which the game multiplies the own one
};
constexpr float LIGHT = 0, STEEL = 0.32f, ENAMEL = 0.5f, LEATHER = 0.64f, CLOTH = 0.9f;

constexpr Tone lamp = printed;  // heroes have no prints
using Wardrobe = std::array<Fabric, tones>;

void wear(Vertex& v, const Fabric& fabric, float light = 1);

// Put together from plain solids: what is forged and not sewn. `carrier` is a bone.
void forge(Mesh& onto, const Mesh& part, const glm::mat4& at, const Fabric& fabric,
           const std::string& carrier, float crease = 0.7f);

}  // namespace zrv::assets
