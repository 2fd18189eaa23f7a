// Where the player looks, and what the match hears of it.
//
// The view follows the hand at once, whatever its speed. The match refuses a command that turns further than
// ZrvRules::TURN_PER_TICK from the one before, so commands follow the view at that rate.
#pragma once

#include <optional>

#include "base/math.h"

namespace zrv {

struct ViewAngles {
  double yaw = 0.0;    // within -pi and pi, growing to the left
  double pitch = 0.0;  // within 85 degrees, growing upwards
  bool operator==(const ViewAngles&) const = default;
};

// `by`: radians to the right and downwards.
ViewAngles turned(const ViewAngles& view, const Vec2& by);
// The view, kept within the arc of a mounted gun that points to `mount_yaw`.
ViewAngles within_arc(const ViewAngles& view, const std::optional<double>& mount_yaw);

class ToldView {
 public:
  struct Told {
    ViewAngles view;
    bool fire;
  };

  // The view was set, not turned: there is nothing to catch up with.
  void start(const ViewAngles& view);
  // Fire was pressed with this in the crosshair. The shot waits until commands have come there.
  void aim(const ViewAngles& seen);
  void cease_fire();

  // For the next command. `fire`: the player fires during this tick.
  Told next(const ViewAngles& view, bool fire, const std::optional<double>& mount_yaw);

 private:
  ViewAngles told_;
  std::optional<ViewAngles> shot_;
  int fire_ticks_ = 0;  // not told yet: the end of firing comes as late as its beginning
};

}  // namespace zrv
