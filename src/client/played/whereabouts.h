// Where each fighter is drawn in this frame. Bodies, labels, effects and the camera ask here and never the
// match, whose fighters move in ticks and, online, by leaps.
//
//   each tick, when the match has moved:  whereabouts.tick(fighter);
//   each frame, before anybody asks:      whereabouts.frame(seconds, loop.tick_fraction());
#pragma once

#include <map>
#include <optional>

#include "client/played/remote_interpolation.h"

namespace zrv {

class ZrvActor;
class ZrvLocalFeel;
class ZrvMatch;

class Whereabouts {
 public:
  // `feel` places the player's own fighter, `others` everybody else. Without them it does so itself, between
  // the last two ticks. All of them outlive this.
  explicit Whereabouts(const ZrvMatch& match, ZrvLocalFeel* feel = nullptr,
                       const ZrvRemoteInterpolation* others = nullptr);
  ~Whereabouts();
  Whereabouts(const Whereabouts&) = delete;
  Whereabouts& operator=(const Whereabouts&) = delete;

  // `own` is the player's fighter, null while he has none. `came_from` is where his step began, unless he was
  // there at the last tick.
  void tick(const ZrvActor* own = nullptr, const std::optional<Vec3>& came_from = std::nullopt);
  // `tick_fraction`: how much of a tick has passed since the last one.
  void frame(double seconds, double tick_fraction);
  // Until the next tick nobody is on his way.
  void stand_still();

  // Of the match's fighters. His feet are at `position`.
  InterpolatedPose of(const ZrvActor& fighter) const;

 private:
  struct Step {
    InterpolatedPose from, to;
  };
  void follow(const ZrvActor& fighter);

  const ZrvMatch& match_;
  ZrvLocalFeel* const feel_;
  const ZrvRemoteInterpolation* const others_;
  std::map<int, Step> steps_;  // of the last tick, by the fighter's id
  double fraction_ = 0.0;
};

}  // namespace zrv
