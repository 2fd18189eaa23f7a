// How a fighter's trunk and arms stand to what he does: a long gun rests in his shoulder.
#pragma once

#include "client/weapons/gun_grips.h"
#include "engine/anim/skeleton.h"

namespace zrv {

// Bends the trunk, the head and the arms by where he looks: what he holds points there.
class ViewTilt : public PoseModifier {
 public:
  float pitch = 0.0f;  // radians up

  void modify(Skeleton& skeleton) override;
};

// Holds a gun with both hands: its stock in the shoulder and its sights before the eye, across the chest for
// a run, or below the eyes to be loaded.
class LongGunHold : public PoseModifier {
 public:
  const GunGrip* grip = nullptr;
  float stock = 0.3f;    // metres from the grip to the gun's end
  float part = 0.0f;     // 0: as animated, 1: held
  float running = 0.0f;  // 0: in the shoulder, 1: across the chest
  float walled = 0.0f;   // 1: so close to it that there is room before a wall
  float loading = 0.0f;  // 0: in the shoulder, 1: below the eyes
  float kick = 0.0f;     // 1 at a shot, then down to 0
  float pitch = 0.0f;    // of the barrel, radians up
  Vec3f left_at{0.0f};   // where the left hand closes, in the gun's space

  void modify(Skeleton& skeleton) override;
  // In the skeleton's space, once the modifier has run.
  const Transform& gun() const { return gun_; }

 private:
  Transform shouldered(const Skeleton& skeleton, int arm) const;

  Transform gun_;
};

// Both hands at a mounted gun, which stands before the body and tilts.
class GunnerHold : public PoseModifier {
 public:
  float part = 0.0f;   // 0: as animated, 1: held
  float pitch = 0.0f;  // of the gun, upwards

  void modify(Skeleton& skeleton) override;
};

}  // namespace zrv
