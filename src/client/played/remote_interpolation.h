// Shows the other fighters a little in the past, between two states that have arrived, so that they move
// evenly however unevenly the snapshots come.
#pragma once

#include <cstdint>
#include <limits>
#include <map>
#include <optional>
#include <vector>

#include "base/math.h"

namespace zrv {

struct Snapshot;

struct InterpolatedPose {
  int tick = 0;  // of the newest state that went into it
  int life_id = 0;
  Vec3 position{0.0};
  Vec3 velocity{0.0};
  double yaw = 0.0;
  double pitch = 0.0;
};

// `part` of the way from one to the other, 0 to 1.
InterpolatedPose between(const InterpolatedPose& left, const InterpolatedPose& right, double part);

// Times are monotonic ms, ticks fractional.
class ZrvRemoteInterpolation {
 public:
  static constexpr double TICK_MS = 1000.0 / 30.0;
  static constexpr double SNAPSHOT_INTERVAL_MS = 66.7;
  static constexpr double MIN_DELAY_MS = 85.0;
  static constexpr double MAX_DELAY_MS = 250.0;
  static constexpr double EXTRAPOLATE_TICKS = 3.0;
  static constexpr std::size_t OFFSET_WINDOW = 40;

  struct Stats {
    double interp_delay_ms = 0.0;
    double jitter_ms = 0.0;
    int starved_frames = 0;  // shown further on than the newest snapshot
    int presented_frames = 0;
    int interp_snaps = 0;  // jumps over a stall
  };

  // False for a snapshot that is not newer than the last, or takes a fighter back into an earlier life.
  bool push(const Snapshot& snapshot, double now_ms);

  // Where the others are to be drawn; -1 while unknown. Call it once a frame.
  double presentation_tick(double now_ms);
  // The tick that the player is looking at, never going back: that of the last frame, or the newest when
  // nothing is drawn. -1 before the first snapshot.
  double render_tick() const;

  // As somebody is drawn in this frame; nothing while that is unknown.
  std::optional<InterpolatedPose> presented(int actor_id) const;

  // Past the newest state a fighter runs on as he ran, for so many ticks at most.
  std::optional<InterpolatedPose> sample(int actor_id, double tick, double max_extrapolation = 0.0) const;

  Stats stats() const;
  void clear() { *this = {}; }

 private:
  static constexpr double NEVER = -std::numeric_limits<double>::infinity();
  using History = std::vector<InterpolatedPose>;  // of one life, oldest first

  void note_arrival(int tick, double now_ms);

  std::map<int, History> histories_;
  int latest_tick_ = -1;
  std::vector<double> offsets_;  // server time less arrival time, of the last snapshots
  double clock_offset_ms_ = NEVER;
  double jitter_ms_ = 0.0;
  double delay_ms_ = 100.0;
  double play_ = NEVER;
  double play_ms_ = -1.0;
  int presented_frames_ = 0;
  int starved_frames_ = 0;
  int snapped_ = 0;
};

}  // namespace zrv
