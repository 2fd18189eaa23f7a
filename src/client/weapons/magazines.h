// Magazines that are bought for a weapon: longer ones, taped pairs and drums.
#pragma once

#include "engine/scene/node3d.h"
#include "sim/rules/gear.h"

namespace zrv {

// Adds "Mag" below the weapon's holder, in place of the gun's own magazine.
void add_magazine(Node3D& holder, Model model, Mag mag);

}  // namespace zrv
