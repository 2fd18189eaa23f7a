#include "client/people/skeleton_modifiers.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "base/math.h"
#include "client/people/gun_hands.h"

namespace zrv {
namespace {

constexpr float NOTHING = 0.0001f;

// clang-format off
constexpr std::array MIRRORED{
    "Shoulder",          "UpperArm",           "LowerArm",       "Hand",
    "ThumbMetacarpal",   "ThumbProximal",      "ThumbDistal",    "IndexProximal",
    "IndexIntermediate", "IndexDistal",        "MiddleProximal", "MiddleIntermediate",
    "MiddleDistal",      "RingProximal",       "RingIntermediate", "RingDistal",
    "LittleProximal",    "LittleIntermediate", "LittleDistal"};
// clang-format on

Vec3f unit(const Vec3f& v) {
  const float length = glm::length(v);
  return length > 0.0f ? v / length : v;
}

Quat arc(const Vec3f& from, const Vec3f& to) {
  return {unit(from), unit(to)};
}

float smooth(float from, float to, float x) {
  const float t = std::clamp((x - from) / (to - from), 0.0f, 1.0f);
  return t * t * (3.0f - 2.0f * t);
}

// The height of the lowest joint of both feet, once they are `weight` of the way to level.
float level_feet(Skeleton& skeleton, float weight) {
  float floor = INFINITY;
  for (const std::string side : {"Left", "Right"}) {
    const int foot = skeleton.bone(side + "Foot"), toes = skeleton.bone(side + "Toes");
    if (foot < 0 || toes < 0) continue;
    const Vec3f ankle = skeleton.global_pose(foot).origin;
    const Vec3f along = skeleton.global_pose(toes).origin - ankle, level(along.x, 0, along.z);
    if (glm::length(level) > 0.0f)
      turn_bone(skeleton, foot, glm::slerp(NO_ROTATION, arc(along, level), weight));
    floor = std::min({floor, ankle.y, skeleton.global_pose(toes).origin.y});
  }
  return floor;
}

}  // namespace

void turn_bone(Skeleton& skeleton, int bone, const Quat& by) {
  Transform at = skeleton.global_pose(bone);
  at.basis = glm::mat3_cast(by) * at.basis;
  skeleton.set_global_pose(bone, at);
}

void turn_bone(Skeleton& skeleton, std::string_view name, const Quat& by) {
  if (const int bone = skeleton.bone(name); bone >= 0) turn_bone(skeleton, bone, by);
}

void ease_bone(Skeleton& skeleton, int bone, const BonePose& from, float part) {
  BonePose pose = skeleton.pose(bone);
  pose.position = glm::mix(from.position, pose.position, part);
  pose.rotation = glm::slerp(from.rotation, pose.rotation, part);
  skeleton.set_pose(bone, pose);
}

void ZrvBoneHider::modify(Skeleton& skeleton) {
  for (const std::string& name : hidden_bones) {
    const int bone = skeleton.bone(name);
    if (bone < 0) continue;
    BonePose pose = skeleton.pose(bone);
    pose.scale = Vec3f(NOTHING);
    skeleton.set_pose(bone, pose);
  }
}

void ZrvDualPose::find_pairs(const Skeleton& skeleton) {
  bones_ = &skeleton.bones();
  pairs_.clear();
  const auto rest = [&](int bone) { return bones_->list[static_cast<std::size_t>(bone)].global_rest; };
  for (const std::string part : MIRRORED) {
    const int right = skeleton.bone("Right" + part), left = skeleton.bone("Left" + part);
    if (right >= 0 && left >= 0) pairs_.push_back({right, left, rest(right).inverse(), rest(left)});
  }
}

void ZrvDualPose::modify(Skeleton& skeleton) {
  constexpr float AHEAD = 0.08f, WIDEST = 0.65f;  // metres, radians
  if (wielding <= 0.0f) return;
  if (bones_ != &skeleton.bones()) find_pairs(skeleton);
  const int arm = skeleton.bone("RightUpperArm"), hand = skeleton.bone("RightHand");
  if (arm >= 0 && hand >= 0) {
    const Vec3f reach = skeleton.global_pose(hand).origin - skeleton.global_pose(arm).origin;
    const float yaw = std::clamp(-std::atan2(reach.x, reach.z), -WIDEST, WIDEST);
    if (reach.z > AHEAD) turn_bone(skeleton, arm, glm::angleAxis(wielding * yaw, Vec3f(0, 1, 0)));
  }
  // From the shoulder outwards, so that each finds its parent in place.
  for (Pair& pair : pairs_) {
    const Transform change = skeleton.global_pose(pair.right) * pair.right_rest_inverse;
    pair.animated = skeleton.pose(pair.left);
    skeleton.set_global_pose(pair.left, mirrored(change) * pair.left_rest);
  }
  if (wielding >= 1.0f) return;
  for (const Pair& pair : pairs_) ease_bone(skeleton, pair.left, pair.animated, wielding);
}

namespace {

// How far the lower half is turned about the limb against the upper one, since both lay straight.
float twist_of(const Skeleton& skeleton, const ZrvShoeLacePose::Arm& limb) {
  const auto rest = [&](int bone) -> const Transform& {
    return skeleton.bones().list[static_cast<std::size_t>(bone)].global_rest;
  };
  const auto turned = [&](int bone) {
    return skeleton.global_pose(bone).rotation() * glm::inverse(rest(bone).rotation());
  };
  const Quat by = glm::inverse(turned(limb.upper)) * turned(limb.lower);
  const Vec3f along = unit(rest(limb.hand).origin - rest(limb.lower).origin);
  return std::remainder(2.0f * std::atan2(glm::dot(Vec3f(by.x, by.y, by.z), along), by.w),
                        static_cast<float>(TAU));
}

// Elbows and knees are hinges: clothes tear when they are twisted. Both ends of the limb take half of it.
void untwist(Skeleton& skeleton, const ZrvShoeLacePose::Arm& limb) {
  const float half = 0.5f * twist_of(skeleton, limb);
  const Transform lower = skeleton.global_pose(limb.lower);
  const Vec3f from = skeleton.global_pose(limb.upper).origin, to = skeleton.global_pose(limb.hand).origin;
  turn_bone(skeleton, limb.upper, glm::angleAxis(half, unit(lower.origin - from)));
  skeleton.set_global_pose(limb.lower, lower);
  turn_bone(skeleton, limb.lower, glm::angleAxis(-half, unit(to - lower.origin)));
}

}  // namespace

ZrvShoeLacePose::Arm ZrvShoeLacePose::arm_of(const Skeleton& skeleton, const std::string& side) {
  return {skeleton.bone(side + "UpperArm"), skeleton.bone(side + "LowerArm"), skeleton.bone(side + "Hand")};
}

void ZrvShoeLacePose::solve_arm(Skeleton& skeleton, const Arm& arm, const Vec3f& target, const Vec3f& bend,
                                float weight) {
  Vec3f to = target, tip = bend;
  if (weight < 1.0f) {
    const Vec3f shoulder = skeleton.global_pose(arm.upper).origin,
                elbow = skeleton.global_pose(arm.lower).origin, hand = skeleton.global_pose(arm.hand).origin;
    to = glm::mix(hand, target, weight);
    tip = glm::mix(unit(elbow - 0.5f * (shoulder + hand)), unit(bend), weight);
  }
  if (bend_arm(skeleton, arm, to, tip)) untwist(skeleton, arm);
}

bool ZrvShoeLacePose::bend_arm(Skeleton& skeleton, const Arm& arm, const Vec3f& target, const Vec3f& bend) {
  constexpr float SPARE = 0.002f, TINY = 0.001f;
  const Vec3f shoulder = skeleton.global_pose(arm.upper).origin,
              elbow = skeleton.global_pose(arm.lower).origin, hand = skeleton.global_pose(arm.hand).origin;
  const float upper = glm::distance(shoulder, elbow), lower = glm::distance(elbow, hand);
  const Vec3f way = target - shoulder;
  if (glm::length(way) < TINY) return false;
  const Vec3f ahead = unit(way);
  const float reach = std::clamp(glm::length(way), std::abs(upper - lower) + SPARE, upper + lower - SPARE);

  Vec3f out = bend - ahead * glm::dot(bend, ahead);
  if (glm::length(out) < TINY) out = Vec3f(0, 0, -1) + ahead * ahead.z;
  const float along = (upper * upper - lower * lower + reach * reach) / (2.0f * reach);
  const float rise = std::sqrt(std::max(0.0f, upper * upper - along * along));
  turn_bone(skeleton, arm.upper, arc(elbow - shoulder, ahead * along + unit(out) * rise));
  const Vec3f joint = skeleton.global_pose(arm.lower).origin;
  turn_bone(skeleton, arm.lower,
            arc(skeleton.global_pose(arm.hand).origin - joint, shoulder + ahead * reach - joint));
  return true;
}

void ZrvShoeLacePose::modify(Skeleton& skeleton) {
  constexpr float ANKLE = 0.09f, BOW = 0.9f;
  if (progress < 0.0f || progress >= 1.0f) return;
  const float weight = part * smooth(0.0f, 0.2f, progress) * (1.0f - smooth(0.8f, 1.0f, progress));
  if (weight == 0.0f) return;
  const float floor = level_feet(skeleton, weight);
  if (const int hips = skeleton.bone("Hips"); hips >= 0 && std::isfinite(floor)) {
    Transform at = skeleton.global_pose(hips);
    at.origin.y += (ANKLE - floor) * weight;
    skeleton.set_global_pose(hips, at);
  }
  // Two joints bend: one alone would leave the hands at the knee.
  for (const char* joint : {"Spine", "Chest"})
    turn_bone(skeleton, joint, glm::angleAxis(BOW * weight, Vec3f(1, 0, 0)));
  const int foot = skeleton.bone("LeftFoot");
  if (foot < 0) return;
  const Vec3f shoe = skeleton.global_pose(foot).origin + Vec3f(0, 0.06f, 0.08f);
  // Three tugs at the laces.
  const float tug = 0.015f * std::sin(6.0f * std::numbers::pi_v<float> * progress);
  for (const float side : {-1.0f, 1.0f}) {
    const Arm arm = arm_of(skeleton, side < 0.0f ? "Right" : "Left");
    if (!arm) continue;
    const Vec3f target = shoe + Vec3f(side * (0.035f + tug), std::abs(tug), 0);
    solve_arm(skeleton, arm, target, {side, 0.4f, -0.2f}, weight);
  }
}

}  // namespace zrv
