// How hands close around a gun. Its barrel runs along -z, its grip is at the origin.
#pragma once

#include "client/weapons/gun_grips.h"
#include "engine/transform.h"

namespace zrv {

// Hands point along +y and close towards +z. `palm` is the point that they close around, `along` the hand and
// `off` it.
Transform hand_at(const Vec3f& palm, const Vec3f& fingers, const Vec3f& closes, float along, float off);

// The hand at the trigger, and the one that closes around `at`; in the gun's space.
const Transform& trigger_hand();
Transform support_hand(const GunGrip& grip, const Vec3f& at);

// What the left side does when the right one does this.
Transform mirrored(const Transform& t);
Transform between(const Transform& a, const Transform& b, float part);

}  // namespace zrv
