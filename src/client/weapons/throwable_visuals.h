// What is thrown, and what burns where a bottle breaks. Small props, made in code.
#pragma once

#include <memory>

#include "engine/scene/node3d.h"
#include "sim/rules/throwables.h"

namespace zrv::ZrvThrowableVisuals {

// Seconds that a thrower's hand still has it; only then is it seen in the air.
inline constexpr float IN_HAND = 0.08f;

std::unique_ptr<Node3D> grenade();
std::unique_ptr<Node3D> bottle();
std::unique_ptr<Node3D> prop(Throwable kind);  // as it lies in the hand
// Burns at once, over 3.6 m of ground.
std::unique_ptr<Node3D> fire();
void die_down(Node3D& fire);  // which frees itself then

}  // namespace zrv::ZrvThrowableVisuals
