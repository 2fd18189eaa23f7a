// The match's tick with the part of the next one that has passed, so that what goes by ticks glides.
#pragma once

#include <algorithm>
#include <utility>

#include "sim/rules/rules.h"

namespace zrv {

class SmoothTick {
 public:
  // In each frame, with the match's tick. Never more than three ahead of it.
  double frame(int tick, double seconds) {
    constexpr double FARTHEST = 3.0;
    since_ = std::exchange(last_, tick) == tick ? since_ + seconds : 0.0;
    return tick + std::min(FARTHEST, since_ * ZrvRules::HZ);
  }

 private:
  int last_ = -1;
  double since_ = 0.0;  // seconds
};

}  // namespace zrv
