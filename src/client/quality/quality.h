// How much a picture may cost.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "base/names.h"

namespace zrv {

enum class QualityTier : std::uint8_t { low, medium };
// As stored in settings.
constexpr std::array<std::string_view, 2> names_of(QualityTier) {
  return {"Low", "Medium"};
}

}  // namespace zrv
