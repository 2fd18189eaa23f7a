// What heroes' things are made of, as the game's hero_suit reads it from their corners.
#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <vector>

#include "assets/people/tailor.h"

namespace zrv::assets {

struct Fabric {
  std::uint32_t colour = 0xffffff;
  float rough = 0.9f;
  float dye =
      0;  // share of the hero's colour, by which the game multiplies the own one; lights flicker by it
};
constexpr float LIGHT = 0, STEEL = 0.32f, ENAMEL = 0.5f, LEATHER = 0.64f, CLOTH = 0.9f;

constexpr Tone lamp = printed;  // heroes have no prints
using Wardrobe = std::array<Fabric, tones>;

// To put solids together from.
using Outline = std::vector<glm::vec2>;
using Path = std::vector<glm::vec3>;

void wear(Vertex& v, const Fabric& fabric, float light = 1);

// What is forged and not sewn: plain solids that one bone carries.
struct Forge {
  Mesh& onto;
  std::string carrier;  // empty: bends as the body does
  glm::mat4 around{1.0f};

  // Edges sharper than `crease` radians stay hard.
  void put(const Mesh& part, const Fabric& fabric, const glm::mat4& at, float crease = 0.7f) const;
  void put(const Mesh& part, const Fabric& fabric, const glm::vec3& at = {}, float crease = 0.7f) const;
};

// A line on the front of what the head wears, from place to place as one sees them.
void draw(Mesh& onto, const Field& mask, std::initializer_list<glm::vec2> way, float wide,
          const Fabric& fabric);

}  // namespace zrv::assets
