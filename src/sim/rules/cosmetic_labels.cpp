#include <algorithm>

#include "sim/rules/cosmetics.h"

namespace zrv::ZrvCosmeticLabels {

std::string_view label(std::string_view id) {
  const auto tag = std::ranges::find(NAMES, id, &Tag::id);
  return tag == NAMES.end() ? std::string_view() : tag->label;
}

}  // namespace zrv::ZrvCosmeticLabels
