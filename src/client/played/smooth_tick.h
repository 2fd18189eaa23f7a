// The match's tick with fraction, so that what goes by ticks glides, however unevenly news of them come.
#pragma once

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/math.h"
#include "sim/rules/constants.h"

namespace zrv {

class SmoothTick {
 public:
  // In each frame, with the match's tick.
  double frame(int tick, double seconds) {
    const double before = std::exchange(at_, next(tick, seconds));
    stands_ = at_ == before;
    return at_;
  }
  // Whether the match stood still in the last frame. Whatever moves in it by itself has to wait then, too.
  bool stands() const { return stands_; }

 private:
  double next(int tick, double seconds) const {
    constexpr double FARTHEST = 3.0;  // ahead of it, while no news come
    constexpr double JUMP = 8.0;      // from there on it is another match, or a long silence is over
    constexpr double CATCH_UP = 2.0;  // share of the difference that is made up for in a second
    const double on = at_ + seconds * ZrvRules::HZ;
    const double middle = tick + 0.5;
    if (std::abs(middle - on) > JUMP) return tick;
    return std::clamp(on + (middle - on) * std::min(1.0, CATCH_UP * seconds), at_,
                      std::max(at_, tick + FARTHEST));
  }

  double at_ = -1e9;
  bool stands_ = false;
};

// Something that the match moves in ticks. It goes on, straight ahead, until its next place is told.
class SmoothPlace {
 public:
  // In each frame, with the match's tick, the place that it tells, and the smooth tick.
  Vec3 frame(int tick, const Vec3& place, double now) {
    constexpr double LATE = 0.5;  // ticks
    if (to_tick_ < 0) {
      to_ = place;
      to_tick_ = tick - 1;
    }
    if (tick != to_tick_) {
      from_ = std::exchange(to_, place);
      from_tick_ = std::exchange(to_tick_, tick);
    }
    const double part = (now - LATE - from_tick_) / (to_tick_ - from_tick_);
    return glm::mix(from_, to_, std::clamp(part, 0.0, 2.0));
  }

 private:
  Vec3 from_{0.0}, to_{0.0};
  int from_tick_ = -1, to_tick_ = -1;
};

}  // namespace zrv
