// The zones as a fighter sees them from where he stands.
#pragma once

#include <optional>
#include <string>

#include "sim/rules/constants.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;
class ZrvTextCatalog;

// The nearest zone, in words.
struct Objective {
  int index = 0;
  Team owner = Team::none;
  std::string owner_text;
  std::string bearing;  // with the distance
  std::string summary;  // all of it in one line

  bool operator==(const Objective&) const = default;
};

// Nothing for the dead, and in modes without zones. `yaw` is the view's.
std::optional<Objective> nearest_objective(const ZrvMatch& match, const ZrvActor& fighter, double yaw,
                                           const ZrvTextCatalog& texts);

// The zone that the fighter stands in; -1 for none, and for the dead.
int nearby_zone(const ZrvMatch& match, const ZrvActor& fighter);
// What a player is told who asks there.
std::string zone_advice(const ZrvMatch& match, int zone);

}  // namespace zrv
