// How much a mounted gun decides, told without playing.
#pragma once

#include "sim/map/arena.h"
#include "sim/rules/modes.h"

namespace zrv::map_tool {

// How much more of the enemies' ways lies before the gun than where the gunner's back is bare, when this team
// mans it. At 1 he dies about as often as he kills; most guns above 2 killed more than twice for each death
// in matches with a player at them.
inline constexpr double TOO_STRONG = 2.0;
double gun_power(const ZrvArena& arena, const HeavySpots::Mounted& gun, Team gunner);

}  // namespace zrv::map_tool
