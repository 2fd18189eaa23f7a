#include "engine/render/light_grid.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace zrv {
namespace {

float brightness(const Lamp& lamp, const Vec3f& seen_from) {
  const float strength = std::max({lamp.light.x, lamp.light.y, lamp.light.z}) * lamp.range;
  return strength / (1.0f + glm::distance(lamp.position, seen_from));
}

// A lamp's strength at a distance, as the shader fades it.
float strength(const Lamp& lamp, float away) {
  const float reach = away * away / (lamp.range * lamp.range);
  const float fade = 1.0f - reach * reach;
  return std::max({lamp.light.x, lamp.light.y, lamp.light.z}) * fade * fade / (1.0f + away);
}

}  // namespace

void LightGrid::fill(std::vector<Lamp> lamps, const Vec3f& centre, int lamps_a_cell) {
  std::ranges::sort(lamps, std::greater(), [&](const Lamp& lamp) { return brightness(lamp, centre); });
  if (lamps.size() > MAX_LAMPS) lamps.resize(MAX_LAMPS);
  lamps_ = std::move(lamps);
  // The grid moves in whole cells, so that lamps don't change cells as the camera moves.
  const auto snapped = [](float v) { return (std::floor(v / GRID_CELL) - GRID_SIDE / 2) * GRID_CELL; };
  corner_ = {snapped(centre.x), snapped(centre.z)};
  slots_.assign(GRID_SIDE * GRID_SIDE, {});
  for (std::size_t i = 0; i < lamps_.size(); ++i)
    add(static_cast<int>(i), static_cast<std::size_t>(std::clamp(lamps_a_cell, 1, LAMPS_A_CELL)));
  cells_.assign(GRID_SIDE * GRID_SIDE, {});
  for (std::size_t at = 0; at < cells_.size(); ++at)
    for (std::size_t slot = 0; slot < slots_[at].size(); ++slot)
      cells_[at][slot / 4] |= static_cast<std::uint32_t>(slots_[at][slot].id) << (8 * (slot % 4));
}

void LightGrid::add(int index, std::size_t lamps_a_cell) {
  const Lamp& lamp = lamps_[static_cast<std::size_t>(index)];
  const Vec2f place = Vec2f(lamp.position.x, lamp.position.z) - corner_;
  const auto cell = [](float v) {
    return std::clamp(static_cast<int>(std::floor(v / GRID_CELL)), 0, GRID_SIDE - 1);
  };
  // The strongest lamp at this place comes first; the weakest falls out, which is hardly seen.
  const auto add_to = [](std::span<Slot> slots, Slot added) {
    for (Slot& there : slots)
      if (added.strength > there.strength) std::swap(there, added);
  };
  for (int z = cell(place.y - lamp.range); z <= cell(place.y + lamp.range); ++z)
    for (int x = cell(place.x - lamp.range); x <= cell(place.x + lamp.range); ++x) {
      const Vec2f low = Vec2f(x, z) * GRID_CELL;
      const float away = glm::distance(glm::clamp(place, low, low + GRID_CELL), place);
      if (away > lamp.range) continue;
      const Slot added{static_cast<std::uint8_t>(index + 1), strength(lamp, away)};
      const std::span<Slot> slots = slots_[static_cast<std::size_t>(z * GRID_SIDE + x)];
      add_to(slots.first(lamps_a_cell), added);
      if (!lamp.baked) add_to(slots.subspan(LAMPS_A_CELL), added);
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
