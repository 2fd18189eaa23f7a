// Which lamps reach which place of the ground plan. Each fragment looks up its cell, so the number of lamps
// in the whole scene costs nothing; height does not matter for a city block.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/color.h"
#include "engine/math.h"

namespace zrv {

inline constexpr int MAX_LAMPS = 64;
inline constexpr int GRID_SIDE = 40;
inline constexpr float GRID_CELL = 4.0f;  // metres
inline constexpr int LAMPS_A_CELL = 8;

struct Lamp {
  Vec3f position{0.0f};
  float range = 1.0f;
  Vec3f light{0.0f};  // linear colour times energy, with the fade by distance in it
  Vec3f direction{0.0f, -1.0f, 0.0f};
  float cone = -1.0f;  // cosine of a spot's angle; -1 shines all around
  bool baked = false;
};

class LightGrid {
 public:
  // Fills the cells, each with its brightest lamps where too many meet. `centre` is where the camera stands.
  void fill(std::vector<Lamp> lamps, const Vec3f& centre, int lamps_a_cell);

  const std::vector<Lamp>& lamps() const { return lamps_; }
  Vec2f corner() const { return corner_; }  // least x and z
  // Two words a cell, eight bits for each lamp: its index + 1, or 0. Then one of the strongest that are not
  // baked. The last is empty.
  const std::vector<std::array<std::uint32_t, 4>>& cells() const { return cells_; }
  std::vector<int> lamps_at(const Vec3f& place) const;

 private:
  struct Slot {
    std::uint8_t id = 0;  // index + 1
    float strength = 0.0f;
  };
  using Slots = std::array<Slot, LAMPS_A_CELL + 4>;  // of all lamps, and of those that are not baked
  void add(int lamp, std::size_t lamps_a_cell);

  std::vector<Lamp> lamps_;
  std::vector<std::array<std::uint32_t, 4>> cells_;
  std::vector<Slots> slots_;
  Vec2f corner_{0.0f};
};

}  // namespace zrv
