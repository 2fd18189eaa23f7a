// Keeps frame rate and heat in budget: caps the frames of phones, and takes from a match whose frames come
// too slowly first sharpness, glow and lamps, then half of its frames. Within a match it gives nothing back.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "client/quality/quality_profiles.h"
#include "engine/window/frame_rate.h"

namespace zrv {

class ZrvPerformanceGovernor {
 public:
  static constexpr int TARGET_FPS = 60, SAVER_FPS = 30, WARM_FPS = 45;
  static constexpr std::size_t WINDOW = 6;                      // frame rates, one a second, judged together
  static constexpr std::array<double, 2> STEP_FPS{44.0, 30.0};  // below which a match steps down from a level

  // What it turns. All of it outlives the governor.
  struct Turns {
    FrameRate& frames;
    ZrvQualityProfiles& quality;
  };
  ZrvPerformanceGovernor(const Clock& clock, const Features& features, const Turns& turns);

  // In every frame, with the match that is shown; null between matches. Its frames tell nothing of the device
  // unless it is `played`: of a window that nobody sees few are drawn.
  void frame(Stage* world, bool played);
  // Of a hot device: 0 nothing, 1 lighter, 2 as little as can be.
  void force(int level);

  int level() const { return level_; }  // 0 full, 1 lighter, 2 half the frames as well
  bool auto_enabled = true;             // steps down by itself

 private:
  std::int64_t now_ms() const { return clock_.us() / 1000; }
  Stage* world() const { return watched_ && !watched_->freeing() ? watched_.get() : nullptr; }
  void reset();
  void cap(int frames_a_second) { turns_.frames.most = frames_a_second; }
  void sample(double frames_a_second);
  void step_down();
  void lighten();

  const Clock& clock_;
  const Features& features_;
  const Turns turns_;
  NodeRef<Stage> watched_;
  bool watches_ = false;  // also while what it watched is just gone
  std::int64_t since_ms_ = 0;
  std::int64_t next_ms_ = 0;
  std::vector<double> samples_;
  int level_ = 0;
  int forced_ = 0;
  std::optional<float> base_scale_;  // of the world, before it was lightened
};

}  // namespace zrv
