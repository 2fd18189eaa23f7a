// Pieces that props are put together from: in one colour, at their place.
#pragma once

#include <glm/mat4x4.hpp>

#include "assets/lib/mesh.h"

namespace zrv::assets {

glm::mat4 at(glm::vec3 place, float yaw = 0);
// The colour as designers write it, for vertices.
glm::vec4 tint(std::uint32_t rgb);
Mesh part(Mesh mesh, std::uint32_t colour, const glm::mat4& place = glm::mat4(1), float crease = 0.6f);

}  // namespace zrv::assets
