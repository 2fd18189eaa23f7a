// How skins are painted: a texture or a pattern by place on the metal, worn at its edges, under one of five
// finishes.
#pragma once

#include <memory>

#include "engine/scene/material.h"

namespace zrv {

// Shared by all skins. `instance_value.x` of a mesh is its size in metres to a unit.
const std::shared_ptr<const Shader>& skin_shader();

}  // namespace zrv
