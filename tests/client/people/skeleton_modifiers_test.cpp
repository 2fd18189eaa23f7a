#include "client/people/skeleton_modifiers.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/math.h"
#include "client/people/clips.h"
#include "engine/anim/pose.h"

namespace zrv {
namespace {

using Arm = ZrvShoeLacePose::Arm;

class SkeletonModifiersTest : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_TRUE(art_) << "people are missing: build the game's resources first";
    body_ = art_->instance();
    skeleton_ = body_->find<Skeleton>("GeneralSkeleton");
    ASSERT_TRUE(skeleton_);
  }

  void pose(std::string_view clip) {
    add_clip(clips_, assets_, clip);
    BoundClip bound(find_clip(clips_, clip));
    bound.bind(skeleton_->bones());
    Pose sampled;
    sampled.clear(skeleton_->bones().list.size());
    bound.sample(0.0f, sampled);
    for (int i = 0; i < skeleton_->size(); ++i) {
      BonePose bone = skeleton_->animated(i);
      const BonePose& moved = sampled.bones[static_cast<std::size_t>(i)];
      if (sampled.set[static_cast<std::size_t>(i)] & Pose::ROTATION) bone.rotation = moved.rotation;
      if (sampled.set[static_cast<std::size_t>(i)] & Pose::POSITION) bone.position = moved.position;
      skeleton_->set_animated(i, bone);
    }
    skeleton_->update();
  }
  Vec3f at(std::string_view bone) const { return skeleton_->global_pose(skeleton_->bone(bone)).origin; }

  const Resources files_ = shipped_resources();
  Assets assets_{files_};
  ClipLibrary clips_;
  const ModelPtr art_ = assets_.model("Art/Characters/Rocketbox/Male_Adult_10/Male_Adult_10.fbx");
  std::unique_ptr<Node3D> body_;
  Skeleton* skeleton_ = nullptr;
};

TEST_F(SkeletonModifiersTest, ArmsReachAsFarAsTheyCan) {
  pose("Pistol_Idle");
  const Arm arm = ZrvShoeLacePose::arm_of(*skeleton_, "Right");
  const Vec3f shoulder = at("RightUpperArm"), near = shoulder + Vec3f(0.1f, -0.2f, 0.25f);
  const float length =
      glm::distance(shoulder, at("RightLowerArm")) + glm::distance(at("RightLowerArm"), at("RightHand"));

  ZrvShoeLacePose::solve_arm(*skeleton_, arm, near, {-1, 0, 0});
  EXPECT_LT(glm::distance(at("RightHand"), near), 1e-3f);
  EXPECT_LT(at("RightLowerArm").x, std::min(shoulder.x, near.x)) << "the elbow is on the wrong side";

  ZrvShoeLacePose::solve_arm(*skeleton_, arm, shoulder + Vec3f(0, 0, 5), {0, -1, 0});
  EXPECT_LT(glm::distance(at("RightHand"), shoulder + Vec3f(0, 0, length)), 0.01f);

  const Vec3f before = at("RightHand");
  ZrvShoeLacePose::solve_arm(*skeleton_, arm, shoulder, {0, -1, 0});
  EXPECT_EQ(at("RightHand"), before);
}

// Of a ring around the joint, the two places on a hinge's axis stay where they are on both sides of it.
TEST_F(SkeletonModifiersTest, ElbowsAndKneesAreHinges) {
  struct Limb {
    std::string name, end;
    Vec3f to, bend;  // from where it begins
  };
  constexpr float RADIUS = 0.05f;
  pose("Pistol_Idle");
  for (const std::string side : {"Left", "Right"})
    for (const auto& [name, end, to, bend] : {Limb{"Arm", "Hand", {0.05f, 0.0f, 0.2f}, {0, -1, 0}},
                                              {"Leg", "Foot", {0.0f, -0.7f, 0.2f}, {0, 0, 1}},
                                              {"Leg", "Foot", {0.0f, -0.5f, -0.3f}, {0, 0, 1}}}) {
      const Arm limb{skeleton_->bone(side + "Upper" + name), skeleton_->bone(side + "Lower" + name),
                     skeleton_->bone(side + end)};
      ZrvShoeLacePose::solve_arm(*skeleton_, limb, at(side + "Upper" + name) + to, bend);
      const auto rest = [&](int bone) -> const Transform& {
        return skeleton_->bones().list[static_cast<std::size_t>(bone)].global_rest;
      };
      const auto worn = [&](int bone, const Vec3f& place) {
        return skeleton_->global_pose(bone).point(rest(bone).inverse().point(place));
      };
      const Vec3f joint = rest(limb.lower).origin;
      const Quat around(Vec3f(1, 0, 0), glm::normalize(rest(limb.hand).origin - joint));
      float nearest = 1.0f;
      for (int i = 0; i < 60; ++i) {
        const float angle = static_cast<float>(TAU) * static_cast<float>(i) / 60.0f;
        const Vec3f place = joint + RADIUS * (around * Vec3f(0, std::cos(angle), std::sin(angle)));
        nearest = std::min(nearest, glm::distance(worn(limb.upper, place), worn(limb.lower, place)));
      }
      EXPECT_LT(nearest, 0.2f * RADIUS) << side << name;
    }
}

TEST_F(SkeletonModifiersTest, TwoGunsPointAheadOnBothSides) {
  const auto dual = std::make_shared<ZrvDualPose>();
  skeleton_->add_modifier(dual);
  pose("Pistol_Aim_Neutral");
  const Vec3f one_gun = at("LeftHand");
  dual->wielding = 1.0f;
  skeleton_->update();
  const Vec3f right = at("RightHand"), left = at("LeftHand");
  EXPECT_GT(glm::distance(left, one_gun), 0.05f);
  EXPECT_LT(glm::distance(left, Vec3f(-right.x, right.y, right.z)), 0.005f);
  EXPECT_NEAR(right.x, at("RightUpperArm").x, 0.01f);
  EXPECT_GT(right.z, 0.3f);
}

TEST_F(SkeletonModifiersTest, LacesAreTiedWithBothHands) {
  const auto lace = std::make_shared<ZrvShoeLacePose>();
  skeleton_->add_modifier(lace);
  pose("Crouch_Idle");
  const Vec3f idle = at("LeftHand");
  lace->progress = 0.5f;
  skeleton_->update();
  const Vec3f shoe = at("LeftFoot");
  EXPECT_LT(glm::distance(at("LeftHand"), shoe), 0.25f);
  EXPECT_LT(glm::distance(at("RightHand"), shoe), 0.25f);
  EXPECT_NEAR(std::min(shoe.y, at("RightFoot").y), 0.09f, 0.02f);
  lace->progress = 1.0f;
  skeleton_->update();
  EXPECT_EQ(at("LeftHand"), idle);
}

TEST_F(SkeletonModifiersTest, HiddenBonesTakeTheirChildrenAlong) {
  skeleton_->add_modifier(std::make_shared<ZrvBoneHider>());
  pose("Idle");
  EXPECT_LT(glm::distance(at("LeftToes"), at("LeftUpperLeg")), 0.001f);
  EXPECT_GT(at("Head").y, 1.4f);
}

}  // namespace
}  // namespace zrv
