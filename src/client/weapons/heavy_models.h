// The heavy weapons, built from boxes and cylinders.
#pragma once

#include "engine/scene/node3d.h"

namespace zrv {

// Each under a holder, whose tags "muzzle" and "port" they set.
void add_rpg(Node3D& holder);
void add_belt_mg(Node3D& holder);

}  // namespace zrv
