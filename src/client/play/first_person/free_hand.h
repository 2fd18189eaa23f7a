// What the right hand does without a gun: it throws, or holds the phone.
#pragma once

#include "engine/transform.h"

namespace zrv {

// The hand as the eye sees it: where its palm closes, and which ways fingers and palm point.
struct FreeHand {
  Vec3f palm{0.0f}, fingers{0.0f, 1.0f, 0.0f}, closes{0.0f, 0.0f, 1.0f};
};

class ThrowingHand {
 public:
  // `cooking`: it holds what is to be thrown. True while the hand is busy.
  bool update(bool cooking, double seconds);
  void drop() { phase_ = Phase::none; }
  // Who shoots has his hand back at his gun. False when there is no throw to end.
  bool cut_short();

  bool holds() const;  // whether it still has what it throws
  FreeHand hand() const;

 private:
  enum class Phase { none, held, thrown } phase_ = Phase::none;
  float passed_ = 0.0f;  // seconds in that phase
};

// `progress` of the call, from 0 to 1: the phone comes up and goes down again.
FreeHand phone_hand(float progress);

}  // namespace zrv
