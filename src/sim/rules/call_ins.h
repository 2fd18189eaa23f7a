// What a streak of kills can call in.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "base/names.h"
#include "base/table.h"

namespace zrv {

// In the order of the wire index; the index of a kind is also its place in a command.
enum class CallIn : std::uint8_t { none, snitch, homies, driveby, hero };
constexpr std::array<std::string_view, 5> names_of(CallIn) {
  return {"", "snitch", "homies", "driveby", "hero"};
}

struct CallInRow {
  int kills = 0;  // streak needed
  int duration_ticks = 0;
  int count = 0;
  int volley_ticks = 0;
  int damage = 0;
  double range = 0.0;
};

namespace ZrvRules {

inline constexpr Table<CallIn, CallInRow> CALL_INS{{
    {.kills = -1},
    {.kills = 3, .duration_ticks = 600},
    {.kills = 5, .duration_ticks = 1800, .count = 2},
    {.kills = 7, .duration_ticks = 575, .volley_ticks = 10, .damage = 8, .range = 13.0},
    {.kills = 10, .duration_ticks = 900},
}};

constexpr const CallInRow& row(CallIn kind) {
  return CALL_INS[kind];
}
// -1 for none.
constexpr int call_in_threshold(CallIn kind) {
  return row(kind).kills;
}
constexpr int call_in_mask(CallIn kind) {
  return kind == CallIn::none ? 0 : 1 << (static_cast<int>(kind) - 1);
}
bool call_in_ready(int streak, int used, CallIn kind);
// When homies leave who were called at that tick.
int homies_leave(int called_tick);

}  // namespace ZrvRules
}  // namespace zrv
