#include "client/people/legs.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "client/people/skeleton_modifiers.h"

namespace zrv {
namespace {

using Limb = ZrvShoeLacePose::Arm;

constexpr float PI_F = std::numbers::pi_v<float>;

Quat yaw(float angle) {
  return glm::angleAxis(angle, Vec3f(0, 1, 0));
}

// Where the feet are in a jump, and how far their toes point down.
constexpr std::array<Vec3f, 2> DRAWN_UP{Vec3f(0.1f, 0.3f, 0.12f), Vec3f(-0.1f, 0.42f, -0.2f)};
constexpr std::array<float, 2> POINTED{0.3f, 0.9f};

float lowest_joint(const Skeleton& skeleton) {
  float lowest = INFINITY;
  for (const char* name : {"LeftFoot", "LeftToes", "RightFoot", "RightToes"})
    if (const int bone = skeleton.bone(name); bone >= 0)
      lowest = std::min(lowest, skeleton.global_pose(bone).origin.y);
  return lowest;
}

}  // namespace

Gait gait_for(const Vec2f& way, const Gait& last) {
  constexpr float STANDING = 0.4f, DOUBT = 0.25f;  // m/s, radians
  if (glm::length(way) < STANDING) return {0.0f, last.backwards};
  const float ahead = std::atan2(way.x, way.y), back = ahead - std::copysign(PI_F, ahead);
  const auto cost = [&](float turn) {
    return std::abs(turn) > PI_F / 2.0f + DOUBT ? PI_F * 2.0f : std::abs(turn - last.turn);
  };
  return cost(back) < cost(ahead) ? Gait{back, true, true} : Gait{ahead, false, true};
}

bool Legs::follow(const Gait& gait, float yaw, double seconds) {
  constexpr float COMFORTABLE = 0.7f, FARTHEST = 1.2f;  // radians
  constexpr float RUNNING = 14.0f, ON_THE_SPOT = 4.5f;  // radians a second
  constexpr double SINKS = 10.0;                        // a second
  const float turned = std::remainder(yaw - yaw_.value_or(yaw), 2.0f * PI_F);
  yaw_ = yaw;
  sinks_ = std::lerp(lacks_, sinks_, static_cast<float>(std::exp(-SINKS * seconds)));
  const float farthest = std::max(FARTHEST, std::abs(turn));  // who stops may stand more awkwardly
  if (!gait.steps) turn = std::clamp(turn - turned, -farthest, farthest);
  stepping_ = stepping_ || gait.steps || std::abs(turn) > COMFORTABLE;
  if (!stepping_) return false;
  const float most = (gait.steps ? RUNNING : ON_THE_SPOT) * static_cast<float>(seconds);
  turn += std::clamp(gait.turn - turn, -most, most);
  stepping_ = gait.steps || turn != 0.0f;
  return stepping_;
}

// The feet turn all the way, the hips half of it, the trunk not at all.
void Legs::modify(Skeleton& skeleton) {
  constexpr float HIPS = 0.55f, FEET = 0.85f, SOLES = 0.07f, HIGHEST = 0.2f;
  constexpr float TREADS = 0.12f, LIFTED = 0.25f;  // metres from the ground to the ankle
  const int hips = skeleton.bone("Hips");
  if (hips < 0) return;
  const std::array<Limb, 2> legs{
      Limb{skeleton.bone("LeftUpperLeg"), skeleton.bone("LeftLowerLeg"), skeleton.bone("LeftFoot")},
      Limb{skeleton.bone("RightUpperLeg"), skeleton.bone("RightLowerLeg"), skeleton.bone("RightFoot")}};
  if (!legs[0] || !legs[1]) return;
  const float sunk = std::max(0.0f, SOLES - lowest_joint(skeleton));
  if (turn == 0.0f && flying == 0.0f && sunk == 0.0f && sinks_ == 0.0f && ground == std::array{0.0f, 0.0f})
    return;
  Transform trunk = skeleton.global_pose(hips);
  const Vec3f middle(trunk.origin.x, 0.0f, trunk.origin.z);
  std::array<Transform, 2> feet;
  std::array<float, 2> below{};  // how far the feet stay below the hips
  for (std::size_t i = 0; i < 2; ++i) {
    feet[i] = skeleton.global_pose(legs[i].hand);
    below[i] = std::min(HIGHEST, skeleton.global_pose(legs[i].upper).origin.y - feet[i].origin.y);
    const float treads = std::clamp((LIFTED - feet[i].origin.y) / (LIFTED - TREADS), 0.0f, 1.0f);
    lacks_ = std::min(i == 0 ? 0.0f : lacks_, treads * ground[i]);
    feet[i].origin = glm::mix(feet[i].origin, DRAWN_UP[i], flying);
    feet[i].origin = middle + yaw(turn) * (feet[i].origin - middle) + Vec3f(0, sunk + ground[i], 0);
    feet[i].basis = glm::mat3_cast(yaw(FEET * turn) * glm::angleAxis(flying * POINTED[i], Vec3f(1, 0, 0))) *
                    feet[i].basis;
  }
  trunk.origin.y += sunk + sinks_;
  trunk.basis = glm::mat3_cast(yaw(HIPS * turn)) * trunk.basis;
  skeleton.set_global_pose(hips, trunk);
  for (const char* name : {"Spine", "Chest"}) turn_bone(skeleton, name, yaw(-0.5f * HIPS * turn));
  for (std::size_t i = 0; i < 2; ++i) {
    // Knees bend ahead of the leg, wherever it points. On stairs a runner's heel would rise above his hips.
    const Vec3f hip = skeleton.global_pose(legs[i].upper).origin;
    feet[i].origin.y = std::min(feet[i].origin.y, hip.y - below[i]);
    const Vec3f knee = glm::cross(feet[i].origin - hip, yaw(FEET * turn) * Vec3f(1, 0, 0));
    ZrvShoeLacePose::solve_arm(skeleton, legs[i], feet[i].origin, knee);
    skeleton.set_global_pose(legs[i].hand, {feet[i].basis, skeleton.global_pose(legs[i].hand).origin});
  }
}

}  // namespace zrv
