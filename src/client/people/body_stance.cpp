#include "client/people/body_stance.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "client/people/gun_hands.h"
#include "client/people/skeleton_modifiers.h"
#include "client/weapons/heavy_models.h"
#include "sim/heavy/geometry.h"

namespace zrv {
namespace {

using Arm = ZrvShoeLacePose::Arm;

Quat yaw(float angle) {
  return glm::angleAxis(angle, Vec3f(0, 1, 0));
}

// Skeletons look along +z.
Quat upwards(float angle) {
  return glm::angleAxis(-angle, Vec3f(1, 0, 0));
}

// Along an arm and across the plane in which it bends; `tip` is where its elbow points.
Mat3 plane_of(const Vec3f& along, const Vec3f& tip) {
  const Vec3f x = glm::normalize(along), y = glm::normalize(glm::cross(tip, x));
  return {x, y, glm::cross(x, y)};
}

// Turns both halves of a bent arm about themselves so that the sleeve lies as it was modelled, with the
// elbow's tip behind. What is left of the animation's own turn would wring it at every shot.
void lay_sleeve(Skeleton& skeleton, const Arm& arm) {
  const auto rest = [&](int bone) -> const Transform& {
    return skeleton.bones().list[static_cast<std::size_t>(bone)].global_rest;
  };
  const Mat3 modelled = plane_of(rest(arm.hand).origin - rest(arm.upper).origin, {0, 0, -1});
  const Vec3f shoulder = skeleton.global_pose(arm.upper).origin,
              elbow = skeleton.global_pose(arm.lower).origin, hand = skeleton.global_pose(arm.hand).origin;
  const Vec3f tip = elbow - 0.5f * (shoulder + hand);
  const auto lay = [&](int bone, const Vec3f& from, const Vec3f& to) {
    skeleton.set_global_pose(bone,
                             {plane_of(to - from, tip) * glm::transpose(modelled) * rest(bone).basis, from});
  };
  lay(arm.upper, shoulder, elbow);
  lay(arm.lower, elbow, hand);
}

// On its way there the arm turns in its joints, or the elbow would leap when it sets off.
void bring(Skeleton& skeleton, const Arm& arm, const Transform& hand, const Vec3f& elbow, float part) {
  const std::array joints{arm.upper, arm.lower, arm.hand};
  const std::array animated{skeleton.pose(arm.upper), skeleton.pose(arm.lower), skeleton.pose(arm.hand)};
  if (!ZrvShoeLacePose::bend_arm(skeleton, arm, hand.origin, elbow)) return;
  lay_sleeve(skeleton, arm);
  skeleton.set_global_pose(arm.hand, {hand.basis, skeleton.global_pose(arm.hand).origin});
  if (part >= 1.0f) return;
  for (std::size_t i = 0; i < joints.size(); ++i) ease_bone(skeleton, joints[i], animated[i], part);
}

// Along the barrel, as near to where it belongs as the arm reaches.
Vec3f within_reach(const Skeleton& skeleton, const Arm& arm, const Transform& gun, Vec3f held) {
  constexpr float REACH = 0.5f, STEP = 0.02f, NEAREST = -0.1f;
  const Vec3f shoulder = skeleton.global_pose(arm.upper).origin;
  while (held.z < NEAREST && glm::distance(gun.point(held), shoulder) > REACH) held.z += STEP;
  return held;
}

}  // namespace

// Half in the back, half where each limb begins.
void ViewTilt::modify(Skeleton& skeleton) {
  if (pitch == 0.0f) return;
  for (const char* joint : {"Spine", "Chest", "Neck", "Head"})
    turn_bone(skeleton, joint, upwards(0.25f * pitch));
  for (const char* joint : {"LeftUpperArm", "RightUpperArm"})
    turn_bone(skeleton, joint, upwards(0.5f * pitch));
}

// The gun's end lies in the hollow beside the joint of the right arm.
Transform LongGunHold::shouldered(const Skeleton& skeleton, int arm) const {
  const Quat tilt = upwards(pitch);
  const Vec3f hollow = skeleton.global_pose(arm).origin + tilt * Vec3f(0.055f, 0.03f, 0.08f);
  const Transform aimed =
      Transform::looking({0, 0, 0}, tilt * Vec3f(0.05f, 0.06f * kick, 1), tilt * Vec3f(0, 1, 0));
  const Vec3f back(0, 0, std::max(stock, 0.2f) - 0.035f * kick);
  return {aimed.basis, hollow - aimed.basis * back};
}

void LongGunHold::modify(Skeleton& skeleton) {
  if (!grip || part <= 0.0f) return;
  const Arm right = ZrvShoeLacePose::arm_of(skeleton, "Right"),
            left = ZrvShoeLacePose::arm_of(skeleton, "Left");
  const int chest = skeleton.bone("UpperChest");
  if (!right || !left || chest < 0) return;
  // The left shoulder comes forward, the cheek down to the stock.
  const float bladed = 0.5f * part * (1.0f - std::max(running, loading));
  turn_bone(skeleton, "Chest", yaw(-bladed));
  turn_bone(skeleton, "Neck", yaw(0.3f * bladed) * glm::angleAxis(0.25f * bladed, Vec3f(1, 0, 0)));
  turn_bone(skeleton, "Head", yaw(0.7f * bladed) * glm::angleAxis(0.4f * bladed, Vec3f(0, 0, 1)));

  const Transform& trunk = skeleton.global_pose(chest);
  const Vec3f beside = glm::mix(Vec3f(0.30f, 0.02f, 0.46f), Vec3f(0.26f, 0.16f, 0.25f), walled);
  const Transform across = trunk * Transform::looking({-0.14f, -0.17f, 0.24f - 0.04f * walled}, beside);
  // Turned so that the magazine comes out towards the left hand.
  const Transform opened =
      trunk * Transform::looking({-0.13f, -0.02f, 0.30f}, {0.06f, 0.18f, 0.80f}, {-0.55f, 1, 0});
  gun_ = between(between(shouldered(skeleton, right.upper), opened, loading), across, running);
  bring(skeleton, right, gun_ * trigger_hand(), {-0.7f, -1, -0.3f}, part);
  const Vec3f held = within_reach(skeleton, left, gun_, left_at);
  bring(skeleton, left, gun_ * support_hand(*grip, held), {0.5f, -1, 0}, part);
}

void GunnerHold::modify(Skeleton& skeleton) {
  if (part <= 0.0f) return;
  const Arm right = ZrvShoeLacePose::arm_of(skeleton, "Right"),
            left = ZrvShoeLacePose::arm_of(skeleton, "Left");
  if (!right || !left) return;
  const Vec3f pivot(0.0f, ZrvHeavy::PIVOT_HEIGHT, ZrvHeavy::SEAT_BACK);
  const Transform gun = Transform::looking(pivot, pivot + Vec3f(0.0f, std::sin(pitch), std::cos(pitch)));
  const Transform hand =
      hand_at(ZrvWeaponVisuals::LEFT_HANDLE, {0.1f, 0.1f, -1.0f}, {1.0f, 0.0f, 0.0f}, 0.078f, 0.03f);
  bring(skeleton, left, gun * hand, {0.6f, -1.0f, 0.0f}, part);
  bring(skeleton, right, gun * mirrored(hand), {-0.6f, -1.0f, 0.0f}, part);
}

}  // namespace zrv
