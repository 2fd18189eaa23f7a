#include "client/people/body_reflection.h"

#include <array>

#include "client/people/team_cloth.h"
#include "engine/scene/reflected.h"

namespace zrv {
namespace {

constexpr Color SKIN{0.62f, 0.45f, 0.36f}, TROUSERS{0.2f, 0.21f, 0.27f};

struct Limb {
  const char *from, *to;
  float width;  // metres
  Color color;
  float beyond = 0.0f;  // metres that it ends after the second joint
};

std::array<Limb, 8> limbs(Team team) {
  const Color shirt = mix(team_color(team), Color::hex(0x504c50), 0.6f);
  return {{{"LeftUpperLeg", "LeftLowerLeg", 0.17f, TROUSERS},
           {"LeftLowerLeg", "LeftFoot", 0.13f, TROUSERS},
           {"RightUpperLeg", "RightLowerLeg", 0.17f, TROUSERS},
           {"RightLowerLeg", "RightFoot", 0.13f, TROUSERS},
           {"Hips", "Neck", 0.34f, shirt},
           {"Neck", "Head", 0.19f, SKIN, 0.2f},
           {"LeftUpperArm", "LeftHand", 0.11f, shirt},
           {"RightUpperArm", "RightHand", 0.11f, shirt}}};
}

}  // namespace

void add_body_reflection(Skeleton& skeleton, Team team) {
  struct Joints {
    int from, to;
    float width, beyond;
  };
  std::vector<Joints> followed;
  std::vector<Instances::Instance> boxes;
  for (const Limb& limb : limbs(team)) {
    const int from = skeleton.bone(limb.from), to = skeleton.bone(limb.to);
    if (from < 0 || to < 0) continue;
    followed.push_back({from, to, limb.width, limb.beyond});
    boxes.push_back({.color = limb.color});
  }
  Instances& shown = add_reflection(skeleton, std::move(boxes));
  shown.hear(skeleton.updated, [&skeleton, &shown, followed = std::move(followed)] {
    for (std::size_t i = 0; i < followed.size(); ++i) {
      const Joints& limb = followed[i];
      const Vec3f from = skeleton.global_pose(limb.from).origin, to = skeleton.global_pose(limb.to).origin;
      const Vec3f end = limb.beyond > 0.0f ? to + glm::normalize(to - from) * limb.beyond : to;
      shown.instances[i].transform = Transform::between(from, end, limb.width);
    }
  });
}

}  // namespace zrv
