// Corrections of a person's pose after the animation. The bones are those that all people share; a skeleton
// that lacks some is corrected as far as it goes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/skeleton.h"

namespace zrv {

// Turns a bone about its joint, with all that hangs on it; `by` is in the skeleton's space.
void turn_bone(Skeleton& skeleton, int bone, const Quat& by);
void turn_bone(Skeleton& skeleton, std::string_view name, const Quat& by);

// Takes a bone back to `part` of the way from an earlier pose to the one that it has now.
void ease_bone(Skeleton& skeleton, int bone, const BonePose& from, float part);

// Shrinks bones, with all that hangs on them, to nothing.
class ZrvBoneHider : public PoseModifier {
 public:
  explicit ZrvBoneHider(std::vector<std::string> names = {"LeftUpperLeg", "RightUpperLeg"})
      : hidden_bones(std::move(names)) {}
  std::vector<std::string> hidden_bones;

  void modify(Skeleton& skeleton) override;
};

// Points the right arm straight ahead and has the left one mirror it, each with a gun in its hand.
class ZrvDualPose : public PoseModifier {
 public:
  float wielding = 0.0f;  // 0: as animated, 1: a gun in each hand

  void modify(Skeleton& skeleton) override;

 private:
  struct Pair {
    int right, left;
    Transform right_rest_inverse, left_rest;
    BonePose animated;  // of the left one
  };
  void find_pairs(const Skeleton& skeleton);

  const Bones* bones_ = nullptr;  // whose the pairs are
  std::vector<Pair> pairs_;
};

// Bends a crouching body down to its left shoe.
class ZrvShoeLacePose : public PoseModifier {
 public:
  float progress = -1.0f;  // 0 to 1; outside nothing is changed
  float part = 1.0f;       // less on his way down or up, when he doesn't do all of it

  void modify(Skeleton& skeleton) override;

  struct Arm {
    int upper, lower, hand;
    explicit operator bool() const { return upper >= 0 && lower >= 0 && hand >= 0; }
  };
  static Arm arm_of(const Skeleton& skeleton, const std::string& side);

  // Brings the hand to `target`, as far as it reaches and `weight` of the way, and the elbow to where it
  // sticks out towards `bend`. All in the skeleton's space.
  static void solve_arm(Skeleton& skeleton, const Arm& arm, const Vec3f& target, const Vec3f& bend,
                        float weight = 1.0f);
  // The same for callers that turn both halves about themselves afterwards, as clothes need it. False, with
  // nothing changed, when the target lies in the shoulder.
  static bool bend_arm(Skeleton& skeleton, const Arm& arm, const Vec3f& target, const Vec3f& bend);
};

}  // namespace zrv
