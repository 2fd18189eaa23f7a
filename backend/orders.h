// Gold and cosmetics for money. No payment provider stands behind this backend: an order is paid as soon as
// its player looks at it often enough.
#pragma once

#include <string_view>

namespace zrv {

struct PackOffer {
  std::string_view id, name;
  int gold, cents;
};

inline constexpr PackOffer GOLD_PACKS[] = {{"gold_100", "Pocket change", 100, 199},
                                           {"gold_550", "Stack", 550, 999},
                                           {"gold_1200", "Briefcase", 1200, 1999}};

}  // namespace zrv
