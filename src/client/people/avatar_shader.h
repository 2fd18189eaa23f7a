// How a look is painted over a body's own pictures.
#pragma once

#include <memory>

#include "engine/scene/material.h"

namespace zrv {

// `part` is a BodyPart, `source_skin` the body's own skin, `source_light` the usual light of its hair, top
// and trousers.
const std::shared_ptr<const Shader>& avatar_shader();

}  // namespace zrv
