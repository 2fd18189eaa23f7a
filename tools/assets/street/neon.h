// Lettering bent from glass tubes.
#pragma once

#include <string_view>

#include "assets/lib/mesh.h"

namespace zrv::assets {

// Letters around the origin, `high` metres high, readable from +z. Only those exist that the signs need.
Mesh neon_text(std::string_view text, float high);
// The letters one below the other.
Mesh neon_column(std::string_view text, float high);
// A closed tube around a sign of this size.
Mesh neon_frame(glm::vec2 size);

}  // namespace zrv::assets
