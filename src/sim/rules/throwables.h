// What fighters throw.
#pragma once

#include <cstddef>
#include <cstdint>

#include "base/table.h"

namespace zrv {

// Travels as a number. A new one goes to the end.
enum class Throwable : std::uint8_t { grenade, molotov, last = molotov };
constexpr std::size_t rows_of(Throwable) {
  return static_cast<std::size_t>(Throwable::last) + 1;
}

struct ThrowableRow {
  int free = 2;         // at the start of each life
  bool cooks = false;   // its fuse burns in the hand, too
  bool breaks = false;  // on the first thing that it touches
};

namespace ZrvRules {

inline constexpr Table<Throwable, ThrowableRow> THROWABLES{{
    {.cooks = true},
    {.breaks = true},
}};

constexpr const ThrowableRow& row(Throwable kind) {
  return THROWABLES[kind];
}

}  // namespace ZrvRules
}  // namespace zrv
