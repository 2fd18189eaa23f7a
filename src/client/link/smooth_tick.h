// The match's tick with fraction, so that what goes by ticks glides, however unevenly news of them come.
#pragma once

#include <algorithm>
#include <cmath>

#include "sim/rules/rules.h"

namespace zrv {

class SmoothTick {
 public:
  // In each frame, with the match's tick.
  double frame(int tick, double seconds) {
    constexpr double FARTHEST = 3.0;  // ahead of it, while no news come
    constexpr double JUMP = 8.0;      // from there on it is another match, or a long silence is over
    constexpr double CATCH_UP = 2.0;  // share of the difference that is made up for in a second
    const double next = at_ + seconds * ZrvRules::HZ;
    const double middle = tick + 0.5;
    if (std::abs(middle - next) > JUMP) return at_ = tick;
    at_ = std::clamp(next + (middle - next) * std::min(1.0, CATCH_UP * seconds), at_,
                     std::max(at_, tick + FARTHEST));
    return at_;
  }

 private:
  double at_ = -1e9;
};

}  // namespace zrv
