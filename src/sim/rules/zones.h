// A capture zone and how it changes hands.
#pragma once

#include "sim/rules/constants.h"

namespace zrv {

struct ZoneState {
  Team owner = Team::none;
  Team capturing_team = Team::none;
  int capture_ticks = 0;
  bool contested = false;

  bool operator==(const ZoneState&) const = default;
};

namespace ZrvRules {

inline constexpr int CAPTURE_TICKS = 150;

inline ZoneState zone() {
  return {};
}
// One active tick with that many living fighters of each team in the zone.
ZoneState capture(ZoneState state, int red, int blue);

}  // namespace ZrvRules
}  // namespace zrv
