// How evenly somebody moves on the screen.
#pragma once

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>

#include "client/played/remote_interpolation.h"

namespace zrv {

class Evenness {
 public:
  explicit Evenness(int frame_rate) : around_(static_cast<std::size_t>(frame_rate / 4) | 1u) {}

  // In each frame. Only those count around which he ran at the same speed for a while.
  void see(const InterpolatedPose& pose, double seconds) {
    const double speed = std::hypot(pose.velocity.x, pose.velocity.z);
    if (last_ && last_->life_id == pose.life_id)
      recent_.push_back({flat_distance(last_->position, pose.position), speed, seconds});
    else
      recent_.clear();
    last_ = pose;
    while (recent_.size() > around_) recent_.pop_front();
    if (recent_.size() == around_) judge(recent_[around_ / 2]);
  }

  int frames = 0;
  int still = 0;  // less than a fifth of an even step
  int leaps = 0;  // more than twice an even step

 private:
  static constexpr double RUNS = 2.0;  // m/s

  struct Frame {
    double step, speed, seconds;
  };
  void judge(const Frame& frame) {
    const auto [slow, fast] = std::minmax_element(
        recent_.begin(), recent_.end(), [](const Frame& a, const Frame& b) { return a.speed < b.speed; });
    if (slow->speed < RUNS || fast->speed > slow->speed * 1.2) return;
    const double share = frame.step / (frame.speed * frame.seconds);
    ++frames;
    still += share < 0.2 ? 1 : 0;
    leaps += share > 2.0 ? 1 : 0;
  }

  const std::size_t around_;  // frames
  std::deque<Frame> recent_;
  std::optional<InterpolatedPose> last_;
};

}  // namespace zrv
