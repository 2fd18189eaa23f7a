// Brings both hands to a gun that stands where the eye wants it: at rest beside the view, with its sights
// before the eye, low while running.
#pragma once

#include "client/people/skeleton_modifiers.h"
#include "client/play/first_person/free_hand.h"
#include "client/weapons/gun_grips.h"

namespace zrv {

class GunHold : public PoseModifier {
 public:
  // --- Set every frame. Places are as the eye sees them: x right, y up, z towards the viewer.
  const GunGrip* grip = nullptr;
  Vec3f eye{0.0f};      // in the skeleton's space
  Transform rest;       // of the gun, against the eye
  bool both = false;    // a gun in each hand, the left one mirrored
  Vec3f left_at{0.0f};  // where the left hand closes, in the weapon's space

  FreeHand free;           // the right hand while it has no gun; the left one is down then
  float free_part = 0.0f;  // how far it is on its way there

  void modify(Skeleton& skeleton) override;
  Transform from_eye() const;  // into the skeleton's space

  // The gun in the hand, in the skeleton's space. After the modifier has run.
  static Transform gun_in(const Skeleton& skeleton, int hand, bool left);
};

}  // namespace zrv
