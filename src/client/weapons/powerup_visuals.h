// What lies on the street for whoever comes by: running shoes, or a pair of pistols.
#pragma once

#include <memory>

#include "engine/resources/assets.h"
#include "engine/scene/node3d.h"
#include "sim/map/map_data.h"

namespace zrv::ZrvPowerupVisuals {

// With a "Prop", to be spun, and a "Tag", to be shown to those who are near.
std::unique_ptr<Node3D> build(Assets& assets, Powerup kind);

}  // namespace zrv::ZrvPowerupVisuals
