// Which match against bots the player wants.
#pragma once

#include <string>

#include "sim/map/maps.h"
#include "sim/rules/modes.h"

namespace zrv {

struct PracticeChoice {
  Mode mode = Mode::turf;
  std::string map{ZrvMaps::DEFAULT};
};

}  // namespace zrv
