// Gold and cosmetics for money. No payment provider stands behind this backend: each order has a page with a
// button for everything that may become of it.
#pragma once

#include <string_view>

#include "backend/http_server.h"

namespace zrv {

struct Desk;

struct PackOffer {
  std::string_view id, name;
  int gold, cents;
};

inline constexpr PackOffer GOLD_PACKS[] = {{"gold_100", "Pocket change", 100, 199},
                                           {"gold_550", "Stack", 550, 999},
                                           {"gold_1200", "Briefcase", 1200, 1999}};

inline constexpr std::string_view PAYMENT_PAGES = "/pay/";
// For a browser: shows the page of an order, or does what was pressed there.
HttpAnswer payment_page(Desk& desk, const HttpCall& call);

}  // namespace zrv
