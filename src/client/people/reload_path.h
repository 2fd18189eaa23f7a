// The way of the left hand while it loads a gun: to the magazine, with it out of sight, back with a full one,
// to the bolt, and home.
#pragma once

#include "client/weapons/gun_grips.h"

namespace zrv {

// How much of it is over, 0 to 1.
double reload_progress(const WeaponState& weapon, double tick);

// In the weapon's space.
struct LoadingHand {
  Vec3f at{0.0f};        // where it closes
  Vec3f magazine{0.0f};  // how far the magazine is from its place
};

// `progress` from 0 to 1, in step with the sounds of `HandSounds::reload`.
LoadingHand loading_hand(const GunGrip& grip, double progress);
// Where it is at that tick; on the gun while nobody reloads.
LoadingHand loading_hand(const WeaponState& weapon, double tick);

}  // namespace zrv
