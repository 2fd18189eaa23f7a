#include "client/play/first_person/gun_hold.h"

#include <algorithm>
#include <string>

#include "client/people/gun_hands.h"

namespace zrv {
namespace {

using Arm = ZrvShoeLacePose::Arm;

// Shoulders give way before an arm is too short; nobody sees them.
void reach(Skeleton& skeleton, const Arm& arm, const Transform& hand, const Vec3f& elbow) {
  constexpr float STRETCHED = 0.96f;
  Transform upper = skeleton.global_pose(arm.upper);
  const Vec3f joint = skeleton.global_pose(arm.lower).origin;
  const float length =
      glm::distance(upper.origin, joint) + glm::distance(joint, skeleton.global_pose(arm.hand).origin);
  const Vec3f way = hand.origin - upper.origin;
  const float missing = glm::length(way) - length * STRETCHED;
  if (missing > 0.0f) {
    upper.origin += glm::normalize(way) * missing;
    skeleton.set_global_pose(arm.upper, upper);
  }
  ZrvShoeLacePose::solve_arm(skeleton, arm, hand.origin, elbow);
  skeleton.set_global_pose(arm.hand, {hand.basis, skeleton.global_pose(arm.hand).origin});
}

}  // namespace

// Skeletons look along +z, the eye along -z.
Transform GunHold::from_eye() const {
  return {Mat3(Vec3f(-1, 0, 0), Vec3f(0, 1, 0), Vec3f(0, 0, -1)), eye};
}

void GunHold::modify(Skeleton& skeleton) {
  const Arm right = ZrvShoeLacePose::arm_of(skeleton, "Right"),
            left = ZrvShoeLacePose::arm_of(skeleton, "Left");
  if (!grip || !right || !left) return;
  const Transform held = rest * trigger_hand();
  const Transform empty = hand_at(free.palm, free.fingers, free.closes, 0.07f, 0.035f);
  reach(skeleton, right, from_eye() * between(held, empty, free_part), {-0.45f, -1, -0.3f});

  const Transform other =
      both ? mirrored(rest) * mirrored(trigger_hand()) : rest * support_hand(*grip, left_at);
  const Transform down(other.basis, Vec3f(-0.28f, -0.6f, -0.2f));
  reach(skeleton, left, from_eye() * between(other, down, free_part), {0.6f, -1, -0.2f});
}

Transform GunHold::gun_in(const Skeleton& skeleton, int hand, bool left) {
  return skeleton.global_pose(hand) * (left ? mirrored(trigger_hand()) : trigger_hand()).inverse();
}

}  // namespace zrv
