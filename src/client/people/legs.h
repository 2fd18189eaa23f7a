// A fighter's legs: they go where he goes, whatever he looks at, and stand on what is below them.
#pragma once

#include <array>
#include <optional>

#include "engine/anim/skeleton.h"

namespace zrv {

// Where the legs point against the view, in radians to the left. Backwards they step in reverse.
struct Gait {
  float turn = 0.0f;
  bool backwards = false;
  bool steps = false;  // his feet leave the ground
};
// `way` is the velocity as the body sees it: x to its left, z ahead. Of the two ways to go there it takes the
// one that turns the legs least from `last`.
Gait gait_for(const Vec2f& way, const Gait& last);

class Legs : public PoseModifier {
 public:
  float turn = 0.0f;
  std::array<float, 2> ground{};  // below the left and the right foot, metres above the body's place
  float flying = 0.0f;            // 0: on the ground, 1: drawn up in a jump

  // Each frame, before the pose; `yaw` is where the body looks. Who turns on the spot leaves his feet where
  // they are until that gets uncomfortable, and then steps after himself. True while he steps.
  bool follow(const Gait& gait, float yaw, double seconds);
  void modify(Skeleton& skeleton) override;

 private:
  std::optional<float> yaw_;
  bool stepping_ = false;
  float lacks_ = 0.0f;  // metres, 0 or less: from the hips down to where the feet reach the ground
  float sinks_ = 0.0f;  // how much of that they have come down
};

}  // namespace zrv
