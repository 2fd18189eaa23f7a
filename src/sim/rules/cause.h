// What dealt damage.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "base/names.h"
#include "sim/rules/gear.h"

namespace zrv {

enum class Cause : std::uint8_t {
  sidearm,
  rifle,
  close,
  special,
  mounted,
  rpg,
  grenade,
  barrel,
  molotov,
  driveby,
  hero
};
constexpr std::array<std::string_view, 11> names_of(Cause) {
  return {"sidearm", "rifle",  "close",   "special", "mounted", "rpg",
          "grenade", "barrel", "molotov", "driveby", "hero"};
}

constexpr Cause cause_of(Slot slot) {
  return static_cast<Cause>(slot);
}
// Whether kills of this kind count for streaks and Brox Points.
constexpr bool points_eligible(Cause cause) {
  return cause != Cause::driveby && cause != Cause::hero;
}

}  // namespace zrv
