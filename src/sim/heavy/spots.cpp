#include "sim/heavy/spots.h"

#include <algorithm>

#include "sim/heavy/geometry.h"

namespace zrv::ZrvHeavy {

int take_spot(const Vec3& feet, std::span<const Vec3> spots, std::span<int> ready_at, int tick,
              int respawn_ticks) {
  for (std::size_t i = 0; i < spots.size(); ++i) {
    if (tick < ready_at[i] || glm::distance(feet, spots[i]) >= PICKUP_RANGE) continue;
    ready_at[i] = tick + respawn_ticks;
    return static_cast<int>(i);
  }
  return -1;
}

std::vector<int> ready_spots(std::span<const int> ready_at, int tick) {
  std::vector<int> ready;
  for (std::size_t i = 0; i < ready_at.size(); ++i)
    if (tick >= ready_at[i]) ready.push_back(static_cast<int>(i));
  return ready;
}

void show_ready_spots(std::span<int> ready_at, std::span<const int> ready, int tick) {
  constexpr int NEVER = 999999;
  std::ranges::fill(ready_at, tick + NEVER);
  for (const int i : ready)
    if (i >= 0 && i < static_cast<int>(ready_at.size())) ready_at[static_cast<std::size_t>(i)] = 0;
}

}  // namespace zrv::ZrvHeavy
