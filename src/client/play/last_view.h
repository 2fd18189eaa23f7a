// The view that a fallen player gets until he comes back: his killer if a place nearby shows him, and in any
// case the street. A wall right before the eye and the inside of a car are no views.
#pragma once

#include <optional>

#include "sim/collide/world.h"

namespace zrv {

// The surroundings of a fallen fighter.
struct FallenAt {
  const CollisionWorld& street;
  const CollisionWorld& cars;  // cars that are seen, and that the match lets everybody walk through
  Vec3 feet{0.0};
  double yaw = 0.0;            // the fighter looked there when he fell
  std::optional<Vec3> killer;  // the killer's chest
};

struct LastView {
  Vec3 eye{0.0, 0.45, 0.0};  // against the feet
  bool watches = false;      // the eye looks at the killer
  double turn = 0.0;         // an eye that watches nobody looks so far beside `yaw`
};

// The eye stays on the ground and looks ahead where that is good enough. It moves and turns only for a better
// view.
LastView choose_last_view(const FallenAt& at);

// 0 for a view of the killer with nothing close before the eye, up to 1 for a view of nothing else.
double faults(const FallenAt& at, const LastView& view);

// The angle of view, in degrees from the lower to the upper edge, that shows somebody at that distance well.
double angle_to_watch(double distance);

}  // namespace zrv
