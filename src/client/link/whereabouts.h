// Where each fighter is drawn in this frame. Bodies, labels, effects and the camera ask here and never the
// match, whose fighters move in ticks and, online, by leaps.
//
//   each tick, when the match has moved:  whereabouts.tick(fighter);
//   each frame, before anybody asks:      whereabouts.frame(seconds, loop.tick_fraction());
#pragma once

#include <map>

#include "client/link/remote_interpolation.h"

namespace zrv {

class LiveMatch;
class ZrvActor;
class ZrvLocalFeel;
class ZrvMatch;

class Whereabouts {
 public:
  // `feel` places the player's own fighter; null: nobody plays here. All of them outlive this.
  explicit Whereabouts(const ZrvMatch& match, ZrvLocalFeel* feel = nullptr);
  explicit Whereabouts(LiveMatch& live, ZrvLocalFeel* feel = nullptr);
  ~Whereabouts();
  Whereabouts(const Whereabouts&) = delete;
  Whereabouts& operator=(const Whereabouts&) = delete;

  // `own` is the player's fighter, null while he has none. In a match that is stepped here call it after each
  // step, online after each `LiveMatch::act`.
  void tick(const ZrvActor* own = nullptr);
  // `tick_fraction`: how much of a tick has passed since the last one.
  void frame(double seconds, double tick_fraction);

  // Of the match's fighters. His feet are at `position`.
  InterpolatedPose of(const ZrvActor& fighter) const;

 private:
  struct Step {
    InterpolatedPose from, to;
  };
  void follow(const ZrvActor& fighter);

  const ZrvMatch& match_;
  LiveMatch* const live_;  // null: the match is stepped here
  ZrvLocalFeel* const feel_;
  std::map<int, Step> steps_;  // of the last tick, by the fighter's id
  double fraction_ = 0.0;
  double remote_tick_ = -1.0;  // at which the others are seen online; -1: unknown
};

}  // namespace zrv
