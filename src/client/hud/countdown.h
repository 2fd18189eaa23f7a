// Counting down for people: 1 is shown until nothing is left.
#pragma once

#include <algorithm>

#include "sim/rules/constants.h"

namespace zrv {

constexpr int seconds_left(int ticks) {
  return std::max(0, (ticks + ZrvRules::HZ - 1) / ZrvRules::HZ);
}

}  // namespace zrv
