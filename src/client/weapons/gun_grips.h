// Where hands and eye belong at each gun, and how it handles. Places are in the weapon's own space: the
// barrel runs along -z, the grip is at the origin.
#pragma once

#include <cstdint>

#include "engine/math.h"

namespace zrv {

struct WeaponState;

struct GunGrip {
  enum class Support : std::uint8_t { cup, under, post };  // the other hand, below the barrel, a second grip

  float sight;   // the line of sight above the origin
  float relief;  // metres from the eye to the origin when aimed
  Vec3f rest;    // of the origin, from the eye
  Support support;
  Vec3f held_at;   // by the left hand
  Vec3f magazine;  // its lower end, where the hand takes it
  Vec3f charged_at;
  float heft;   // 0 light, 1 heavy: how far it lags behind the view
  float climb;  // radians that a shot lifts the muzzle
};

const GunGrip& grip_of(const WeaponState& weapon);

}  // namespace zrv
