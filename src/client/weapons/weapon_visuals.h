// Models of the weapons that fighters carry.
#pragma once

#include <memory>

#include "engine/anim/skeleton.h"
#include "engine/resources/assets.h"
#include "sim/rules/weapons.h"

namespace zrv {

namespace ZrvWeaponVisuals {

// A holder named "Weapon_rifle" and the like, the barrel along its -z. Its tags "muzzle" and "port" are
// places in it (Vec3f), "length" is in metres; plain fallback models have none.
std::unique_ptr<Node3D> instantiate(Assets& assets, Slot role, Model model = Model::none,
                                    Mag mag = Mag::none);

// Where the barrel ends and where shells leave, in the holder's space; also for models that don't say.
Vec3f muzzle_offset(Slot role, const Node3D& holder);
Vec3f ejection_port(Slot role, const Node3D& holder);

// Places the weapon so that its barrel continues the forearm. Does nothing without the bones.
void follow_forearm(Node3D& weapon, const Skeleton& skeleton, int hand, int lower,
                    const Vec3f& up = {0, 1, 0});

}  // namespace ZrvWeaponVisuals

}  // namespace zrv
