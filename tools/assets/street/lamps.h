// What all lamps of a scene are made of.
#pragma once

#include <cstdint>
#include <string>

#include "assets/street/scene.h"

namespace zrv::assets {

Light glow(std::uint32_t colour, float energy, float range);

// Adds a lantern that hangs from two wires, which end at `a` and `b`.
void add_lantern(Scene& scene, std::string name, glm::vec3 at, glm::vec3 a, glm::vec3 b, std::uint32_t colour,
                 float energy);
// Adds bulbs on a sagging wire.
void add_festoon(Scene& scene, glm::vec3 a, glm::vec3 b);
void add_moon(Scene& scene);

}  // namespace zrv::assets
