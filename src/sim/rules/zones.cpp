#include "sim/rules/zones.h"

namespace zrv::ZrvRules {

ZoneState capture(ZoneState state, int red, int blue) {
  state.contested = red > 0 && blue > 0;
  if (state.contested) return state;
  const Team present = red > 0 ? Team::red : blue > 0 ? Team::blue : Team::none;
  if (present == Team::none || present == state.owner) {
    state.capturing_team = Team::none;
    state.capture_ticks = 0;
    return state;
  }
  if (present != state.capturing_team) {
    state.capturing_team = present;
    state.capture_ticks = 0;
  }
  if (++state.capture_ticks >= CAPTURE_TICKS) state = {.owner = present};
  return state;
}

}  // namespace zrv::ZrvRules
