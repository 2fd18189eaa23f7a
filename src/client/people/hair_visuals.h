// Hair that no body brings along. Around a head whose bone is at the origin; shared: never change it.
#pragma once

#include <memory>

#include "engine/scene/mesh_node.h"

namespace zrv::ZrvHairVisuals {

const MeshPtr& dreadlocks(bool long_ones);
const MeshPtr& braids();

// The material of hair, for meshes whose corners have its colour. Straight strands run down.
enum class Strands { none, straight, curly };
MaterialPtr material(Strands strands, float roughness);
// A hidden lock. The device gets ready for it, and no beard that comes later holds up a picture.
std::unique_ptr<MeshNode> sample();

}  // namespace zrv::ZrvHairVisuals
