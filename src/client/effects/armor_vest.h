// The armour that lies in the street and hangs in the store.
#pragma once

#include <memory>

#include "engine/scene/node3d.h"

namespace zrv {

std::unique_ptr<Node3D> build_vest();

}  // namespace zrv
