#include "client/people/gun_hands.h"

namespace zrv {

Transform hand_at(const Vec3f& palm, const Vec3f& fingers, const Vec3f& closes, float along, float off) {
  const Vec3f y = glm::normalize(fingers);
  const Vec3f z = glm::normalize(closes - y * glm::dot(closes, y));
  return {Mat3(glm::cross(y, z), y, z), palm - y * along - z * off};
}

const Transform& trigger_hand() {
  static const Transform HAND =
      hand_at({0.0f, -0.035f, 0.022f}, {0.08f, -0.12f, -1}, {-1, 0, 0}, 0.078f, 0.03f);
  return HAND;
}

Transform mirrored(const Transform& t) {
  const Mat3 MIRROR(Vec3f(-1, 0, 0), Vec3f(0, 1, 0), Vec3f(0, 0, 1));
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

}  // namespace zrv
