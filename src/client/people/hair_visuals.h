// Hair that no body brings along. Around a head whose bone is at the origin; shared: never change it.
#pragma once

#include "engine/scene/mesh.h"

namespace zrv::ZrvHairVisuals {

const MeshPtr& dreadlocks(bool long_ones);
const MeshPtr& braids();

}  // namespace zrv::ZrvHairVisuals
