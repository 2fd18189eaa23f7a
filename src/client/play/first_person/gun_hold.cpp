#include "client/play/first_person/gun_hold.h"

#include <algorithm>
#include <string>

namespace zrv {
namespace {

using Arm = ZrvShoeLacePose::Arm;

const Mat3 MIRROR(Vec3f(-1, 0, 0), Vec3f(0, 1, 0), Vec3f(0, 0, 1));

// Hands point along +y and close towards +z. `palm` is the point that they close around.
Transform hand_at(const Vec3f& palm, const Vec3f& fingers, const Vec3f& closes, float along, float off) {
  const Vec3f y = glm::normalize(fingers);
  const Vec3f z = glm::normalize(closes - y * glm::dot(closes, y));
  return {Mat3(glm::cross(y, z), y, z), palm - y * along - z * off};
}

// In the weapon's space.
const Transform& trigger_hand() {
  static const Transform HAND =
      hand_at({0.0f, -0.035f, 0.022f}, {0.08f, -0.12f, -1}, {-1, 0, 0}, 0.078f, 0.03f);
  return HAND;
}

Transform mirrored(const Transform& t) {
  return {MIRROR * t.basis * MIRROR, MIRROR * t.origin};
}

Transform support_hand(const GunGrip& grip, const Vec3f& at) {
  switch (grip.support) {
    case GunGrip::Support::cup:
      return hand_at(at, {0.35f, -0.25f, -1}, {1, 0.25f, 0}, 0.06f, 0.05f);
    case GunGrip::Support::post:
      return hand_at(at, {0.1f, 0.1f, -1}, {1, 0, 0}, 0.078f, 0.03f);
    default:
      return hand_at(at, {0.55f, 0.1f, -1}, {0.45f, 1, 0}, 0.065f, 0.03f);
  }
}

Transform between(const Transform& a, const Transform& b, float part) {
  return {glm::mix(a.origin, b.origin, part), glm::slerp(a.rotation(), b.rotation(), part)};
}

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
