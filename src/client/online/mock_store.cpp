// The cosmetics store without a backend, for work on its screens: what is bought costs nothing and is known
// to this device only.
#include <algorithm>
#include <array>

#include "base/random.h"
#include "client/online/app_coordinator.h"
#include "sim/content.h"

namespace zrv {

namespace {

// Answers store calls in the backend's place when mock_cosmetics is set. Purchases and upgrades
// change a copy of cosmetics_view() and put it back through set_cosmetics(), which saves it on the
// device. Crypto orders keep no record: a counter walks through these states in order, whichever
// order is asked about.
constexpr std::array<const char*, 3> ORDER_STATUS{"pending", "confirming", "completed"};

ApiResponse success(Json body = Json::object()) {
  return {.ok = true, .code = "ok", .body = std::move(body)};
}

}  // namespace

ApiResponse ZrvAppCoordinator::mock_purchase(const std::string& cosmetic_id) {
  if (!features_.debug) return {.code = "unavailable"};
  CosmeticsState state = cosmetics_view();
  if (std::ranges::find(state.owned, cosmetic_id) == state.owned.end()) state.owned.push_back(cosmetic_id);
  // False marks the state as the device's own, so cosmetics_view() goes on reading it from the
  // files.
  set_cosmetics(std::move(state), false);
  changed.emit();
  return success();
}

ApiResponse ZrvAppCoordinator::mock_upgrade(const std::string& cosmetic_id, int tier) {
  if (!features_.debug) return {.code = "unavailable"};
  CosmeticsState state = cosmetics_view();
  state.tiers[cosmetic_id] = tier;
  set_cosmetics(std::move(state), false);
  changed.emit();
  return success({{"item_id", cosmetic_id}, {"tier", tier}});
}

// Needs an id from the catalogue: item() is used without a null test, and cosmetic_checkout()
// refuses unknown ids before it calls this.
ApiResponse ZrvAppCoordinator::mock_crypto_order(const std::string& cosmetic_id) const {
  return success({{"order_id", make_uuid()},
                  {"status", ORDER_STATUS[0]},
                  {"btc_address", "no-address-pay-nothing"},
                  {"btc_amount", "0.00020517"},
                  {"sats", 20517},
                  {"usd_cents", content_.cosmetics.item(cosmetic_id)->price_cents},
                  {"expires_at", ""},
                  {"checkout_url", std::string(EXCHANGE_WIDGET_PREFIX) + "?to=BTC"},
                  {"product", cosmetic_id}});
}

// Every look moves on by one step; later orders are paid at once.
ApiResponse ZrvAppCoordinator::mock_crypto_status(const std::string& order_id) {
  // Looks number 0, 1 and 2 give pending, confirming and completed; from 3 on, min() holds the
  // step at 2.
  const int step = std::min<int>(mock_crypto_polls++, ORDER_STATUS.size() - 1);
  return success({{"order_id", order_id}, {"status", ORDER_STATUS[static_cast<std::size_t>(step)]}});
}

std::vector<std::string> ZrvAppCoordinator::mock_coins(const std::string& product_id) const {
  const auto own = mock_crypto_coins.find(product_id);
  return own == mock_crypto_coins.end() ? std::vector<std::string>{"BTC", "ETH", "USDT"} : own->second;
}

}  // namespace zrv
