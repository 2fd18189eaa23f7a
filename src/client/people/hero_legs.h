// A hero's legs run as long as he moves, also while he cheers or attacks, and go where he goes.
#pragma once

#include "client/people/legs.h"
#include "engine/anim/pose.h"

namespace zrv {

class HeroLegs : public PoseModifier {
 public:
  explicit HeroLegs(ClipPtr run) : run_(std::move(run)) {}

  // `way` is his velocity as his body sees it: x to its left, z ahead.
  void follow(const Vec2f& way, double seconds);
  // For whoever moves the arms in step with them.
  float time() const { return time_; }
  void modify(Skeleton& skeleton) override;

 private:
  BoundClip run_;
  Pose pose_;
  Gait gait_;
  float time_ = 0.0f;
  float part_ = 0.0f;  // 0: as animated, 1: they run
  float turn_ = 0.0f;
};

}  // namespace zrv
