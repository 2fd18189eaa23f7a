// Places where launchers, belt guns and armour lie: whoever comes takes them, and later they are there again.
#pragma once

#include <span>
#include <vector>

#include "base/math.h"

namespace zrv::ZrvHeavy {

// The first spot in reach that is ready; it is taken and comes back later. -1 for none.
int take_spot(const Vec3& feet, std::span<const Vec3> spots, std::span<int> ready_at, int tick,
              int respawn_ticks);
// The indexes of those that are ready.
std::vector<int> ready_spots(std::span<const int> ready_at, int tick);
// On clients, which learn only which spots are ready now.
void show_ready_spots(std::span<int> ready_at, std::span<const int> ready, int tick);

}  // namespace zrv::ZrvHeavy
