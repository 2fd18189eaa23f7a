// Which bones carry a point of the body or its clothes. One rule for all layers, so that they bend together.
#pragma once

#include <string>

#include "assets/lib/mesh.h"

namespace zrv::assets {

// Sets joints and weights from the vertex's place in the rest pose.
void bind(Vertex& vertex);
// Hangs the vertex on one bone alone; "Shoulder" is the one on the vertex's side.
void hang(Vertex& vertex, const std::string& carrier);

}  // namespace zrv::assets
