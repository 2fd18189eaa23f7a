#include "engine/render/light_grid.h"

#include <algorithm>
#include <cmath>

namespace zrv {
namespace {

float brightness(const Lamp& lamp, const Vec3f& seen_from) {
  const float strength = std::max({lamp.light.x, lamp.light.y, lamp.light.z}) * lamp.range;
  return strength / (1.0f + glm::distance(lamp.position, seen_from));
}

}  // namespace

void LightGrid::fill(std::vector<Lamp> lamps, const Vec3f& centre, int lamps_a_cell) {
  std::ranges::sort(lamps, std::greater(), [&](const Lamp& lamp) { return brightness(lamp, centre); });
  if (lamps.size() > MAX_LAMPS) lamps.resize(MAX_LAMPS);
  lamps_ = std::move(lamps);
  // In whole cells, so that lamps don't change cells as the camera moves.
  const auto snapped = [](float v) { return (std::floor(v / GRID_CELL) - GRID_SIDE / 2) * GRID_CELL; };
  corner_ = {snapped(centre.x), snapped(centre.z)};
  cells_.assign(GRID_SIDE * GRID_SIDE, {});
  counts_.assign(GRID_SIDE * GRID_SIDE, 0);
  for (std::size_t i = 0; i < lamps_.size(); ++i)
    add(static_cast<int>(i), std::min(lamps_a_cell, LAMPS_A_CELL));
}

void LightGrid::add(int index, int lamps_a_cell) {
  const Lamp& lamp = lamps_[static_cast<std::size_t>(index)];
  const Vec2f place = Vec2f(lamp.position.x, lamp.position.z) - corner_;
  const auto cell = [](float v) {
    return std::clamp(static_cast<int>(std::floor(v / GRID_CELL)), 0, GRID_SIDE - 1);
  };
  for (int z = cell(place.y - lamp.range); z <= cell(place.y + lamp.range); ++z)
    for (int x = cell(place.x - lamp.range); x <= cell(place.x + lamp.range); ++x) {
      const Vec2f low = Vec2f(x, z) * GRID_CELL;
      const Vec2f nearest = glm::clamp(place, low, low + GRID_CELL);
      if (glm::distance(nearest, place) > lamp.range) continue;
      const auto at = static_cast<std::size_t>(z * GRID_SIDE + x);
      const int slot = counts_[at];
      if (slot >= lamps_a_cell) continue;
      ++counts_[at];
      cells_[at][static_cast<std::size_t>(slot / 4)] |= static_cast<std::uint32_t>(index + 1)
                                                        << (8 * (slot % 4));
    }
}

std::vector<int> LightGrid::lamps_at(const Vec3f& place) const {
  const Vec2f cell = (Vec2f(place.x, place.z) - corner_) / GRID_CELL;
  std::vector<int> found;
  if (cell.x < 0 || cell.y < 0 || cell.x >= GRID_SIDE || cell.y >= GRID_SIDE) return found;
  const auto& words =
      cells_[static_cast<std::size_t>(static_cast<int>(cell.y) * GRID_SIDE + static_cast<int>(cell.x))];
  for (int slot = 0; slot < LAMPS_A_CELL; ++slot)
    if (const auto id = (words[static_cast<std::size_t>(slot / 4)] >> (8 * (slot % 4))) & 255u)
      found.push_back(static_cast<int>(id) - 1);
  return found;
}

}  // namespace zrv
