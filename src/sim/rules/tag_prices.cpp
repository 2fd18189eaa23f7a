#include "sim/rules/tag_prices.h"

#include <algorithm>

#include "base/json.h"
#include "base/resources.h"

namespace zrv {
namespace {

constexpr std::int64_t PRICES[] = {500, 1500, 3000};

}  // namespace

TagPrices read_tag_prices(const Resources& files) {
  TagPrices prices{};
  const Json file = files.read_json("Content/cosmetics.json").value_or(Json());
  const Json& entries = field(file, "cosmetics");
  if (!read_whole(field(file, "version"), 1, 1) || !entries.is_array()) return prices;
  for (const Json& entry : entries) {
    const auto price = read_whole(field(entry, "credit_price"), 0, INT32_MAX);
    if (!price || !std::ranges::count(PRICES, *price)) continue;
    if (read_whole(field(entry, "xp_unlock"), 0, INT32_MAX) != price) continue;
    for (std::size_t tag = 0; tag < prices.size(); ++tag)
      if (field(entry, "id") == ZrvCosmeticLabels::NAMES[tag].id) prices[tag] = *price;
  }
  return prices;
}

}  // namespace zrv
