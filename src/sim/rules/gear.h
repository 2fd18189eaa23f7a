// What a fighter has room for, whatever weapons there are.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "base/names.h"

namespace zrv {

// Its values stand in weapons.h, with what each weapon does.
enum class Model : std::uint8_t;

// In the order of the wire index.
enum class Slot : std::uint8_t { sidearm, rifle, close, special };
constexpr std::array<std::string_view, 4> names_of(Slot) {
  return {"sidearm", "rifle", "close", "special"};
}

// The numbers of slots in commands and in `weapon_slot`.
inline constexpr int RIFLE_SLOT = static_cast<int>(Slot::rifle);
inline constexpr int SPECIAL_SLOT = static_cast<int>(Slot::special);

enum class Mag : std::uint8_t {
  mag_ext_pistol,
  mag_ext_rifle,
  mag_taped_pistol,
  mag_taped_rifle,
  mag_drum_pistol,
  mag_drum_rifle,
  none
};
constexpr std::array<std::string_view, 7> names_of(Mag) {
  return {"mag_ext_pistol",
          "mag_ext_rifle",
          "mag_taped_pistol",
          "mag_taped_rifle",
          "mag_drum_pistol",
          "mag_drum_rifle",
          ""};
}

constexpr std::size_t rows_of(Mag) {
  return static_cast<std::size_t>(Mag::none);
}
static_assert(names_of(Mag()).size() == rows_of(Mag()) + 1);

enum class Armor : std::uint8_t { armor_light, armor_heavy, none };
constexpr std::array<std::string_view, 3> names_of(Armor) {
  return {"armor_light", "armor_heavy", ""};
}

struct ConsumableStock {
  int grenade = 0;
  int medkit = 0;
  int hollow_points = 0;

  bool operator==(const ConsumableStock&) const = default;
};

namespace ZrvRules {

inline constexpr ConsumableStock CONSUMABLE_CAPS{.grenade = 3, .medkit = 2, .hollow_points = 1};

}  // namespace ZrvRules
}  // namespace zrv
