// Green things. What they wear lies in the picture of Look::murals, so they cost no draw calls of their own.
#pragma once

#include <glm/vec2.hpp>

#include "assets/lib/image.h"
#include "assets/lib/mesh.h"

namespace zrv::assets {

constexpr glm::ivec2 PLANTS{1024, 256};
Image plant_sheet();

// A hedge along x that stands on y = 0, around the origin. `number` decides what grows where.
Mesh hedge(glm::vec3 size, int number);
// What grows out of a pot, from the origin up.
Mesh shrub(float high);
// A square of mown grass, facing up around the origin. Several side by side have no seams.
constexpr float TURF = 1.6f;
Mesh turf(glm::vec4 colour);
// A tuft of long grass, half as high as wide.
Mesh tuft(float wide, int number);

}  // namespace zrv::assets
