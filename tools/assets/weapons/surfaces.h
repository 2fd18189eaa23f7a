// Pictures of what guns are made of. They tile, and guns lay them on by place.
#pragma once

#include <glm/vec2.hpp>

#include "assets/lib/image.h"
#include "assets/lib/mesh.h"

namespace zrv::assets {

Image gun_steel();  // brushed along the barrel, scratched; brighter is rougher, too
Image gun_wood();   // oiled, its grain along the barrel
Image gun_paint();  // fine grains, rubbed in places

// Every triangle gets the part of the picture that lies where it is; pictures repeat `repeats` times a metre.
// Their x runs along the mesh's x.
Mesh laid_on(const Mesh& mesh, glm::vec2 repeats);

}  // namespace zrv::assets
