// What a nameplate tag costs in cosmetic credits. Who has that much experience gets it for nothing.
#pragma once

#include <array>
#include <cstdint>

#include "sim/rules/cosmetics.h"

namespace zrv {

// In the order of ZrvCosmeticLabels::NAMES; 0 for a tag that the file doesn't price, or not as it may.
using TagPrices = std::array<std::int64_t, ZrvCosmeticLabels::NAMES.size()>;
TagPrices read_tag_prices(const Resources& files);

}  // namespace zrv
