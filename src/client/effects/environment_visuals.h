// Models of what stands on the map and can be shot: barrels, and the fire engine with its crew.
#pragma once

#include <memory>

#include "engine/anim/clip.h"
#include "engine/resources/assets.h"
#include "engine/scene/node3d.h"

namespace zrv::ZrvEnvironmentVisuals {

// 1 m high.
std::unique_ptr<Node3D> barrel(Assets& assets);
// Its cab at -z. "FrontAxle" and "RearAxle" roll, "BeaconRed" and "BeaconWhite" have materials of their own.
std::unique_ptr<Node3D> truck(Assets& assets);
// Moved by the AnimationPlayer "CrewAnimation". The nozzle is at "HoseSocket".
std::unique_ptr<Node3D> firefighter(Assets& assets, std::shared_ptr<const ClipLibrary> clips);

}  // namespace zrv::ZrvEnvironmentVisuals
