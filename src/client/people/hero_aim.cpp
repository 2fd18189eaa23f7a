/*
 * Turns the hand that holds the weapon towards a remembered place: follow() moves the blend on,
 * and modify() lays it over the animated pose.
 */
#include "client/people/hero_aim.h"

#include <algorithm>

#include "base/math.h"
#include "client/people/skeleton_modifiers.h"

namespace zrv {

void HeroAim::follow(const std::optional<Vec3f>& target, double seconds) {
  constexpr double LOWERS = 9.0, RAISES = 5.0, TURNS = 14.0;  // a second
  // The first target is taken at once, as nothing is eased from yet. Without a target the last one
  // stays, so the weapon swings back from there.
  if (target) target_ = part_ > 0.0f ? glm::mix(target_, *target, eased(TURNS, seconds)) : *target;
  part_ = std::clamp(part_ + static_cast<float>((target ? LOWERS : -RAISES) * seconds), 0.0f, 1.0f);
}

void HeroAim::modify(Skeleton& skeleton) {
  const int hand = skeleton.bone("hand_r");
  if (part_ == 0.0f || hand < 0) return;
  const Transform& held = skeleton.global_pose(hand);  // the weapon lies along its x axis
  const Vec3f way = skeleton.world_transform().inverse().point(target_) - held.origin;
  if (glm::length(way) < 0.1f) return;
  const Quat turned(glm::normalize(held.basis[0]), glm::normalize(way));
  turn_bone(skeleton, hand, glm::slerp(NO_ROTATION, turned, part_ * part_ * (3.0f - 2.0f * part_)));
}

}  // namespace zrv
