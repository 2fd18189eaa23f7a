// A hero's weapon comes down from his shoulder when he attacks, and points at whom he means.
#pragma once

#include <optional>

#include "engine/anim/skeleton.h"

namespace zrv {

class HeroAim : public PoseModifier {
 public:
  // `target` is a place in the world, while he attacks.
  void follow(const std::optional<Vec3f>& target, double seconds);
  void modify(Skeleton& skeleton) override;

 private:
  Vec3f target_{0.0f};
  float part_ = 0.0f;  // 0: held as animated, 1: points there
};

}  // namespace zrv
