#include "client/player/mock_cosmetics.h"

#include <algorithm>
#include <array>

#include "base/random.h"
#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "net/api_client.h"
#include "sim/rules/cosmetics.h"

namespace zrv {

namespace {

constexpr std::array<const char*, 3> MOCK_STATUS{"pending", "confirming", "completed"};

ApiResponse success(Json body = Json::object()) {
  return {.ok = true, .code = "ok", .body = std::move(body)};
}

}  // namespace

MockCosmetics::MockCosmetics(Player& player, const ZrvCosmetics& catalogue, Files& files, bool debug)
    : player_(player), catalogue_(catalogue), files_(files), debug_(debug) {}

void MockCosmetics::turn_on() {
  player_.stand_in = this;
  player_.player_changed.emit();  // what the backend told is void
}

std::optional<ApiResponse> MockCosmetics::answer(const BackendCall& call, const Json& body,
                                                 const std::string& id) {
  const std::string item = text_of(body, "item_id");
  if (&call == &calls::cosmetics) return success();  // it knows none: those of the device count
  if (&call == &calls::buy && catalogue_.known(item)) return buy(item);
  if (&call == &calls::cosmetic_upgrade) return upgrade(item);
  if (&call == &calls::crypto_options) return success(coins());
  if (&call == &calls::crypto_checkout) return success(order(item));
  if (&call == &calls::crypto_order) {
    // Every look moves on by one step; later orders are paid at once.
    const int step = std::min<int>(mock_crypto_polls++, MOCK_STATUS.size() - 1);
    return success({{"order_id", id}, {"status", MOCK_STATUS[static_cast<std::size_t>(step)]}});
  }
  return std::nullopt;
}

ApiResponse MockCosmetics::buy(const std::string& cosmetic_id) {
  CosmeticsState state = catalogue_.load_local(files_);
  if (std::ranges::find(state.owned, cosmetic_id) == state.owned.end()) state.owned.push_back(cosmetic_id);
  return keep(state);
}

ApiResponse MockCosmetics::upgrade(const std::string& skin_id) {
  CosmeticsState state = catalogue_.load_local(files_);
  int& tier = state.tiers.try_emplace(skin_id, 1).first->second;
  tier = std::min(tier + 1, ZrvCosmetics::MAX_TIER);
  ApiResponse kept = keep(state);
  if (player_.profile) kept.body = {{"gold", player_.profile->gold}, {"cash", player_.profile->cash}};
  return kept;
}

ApiResponse MockCosmetics::keep(const CosmeticsState& state) {
  if (!debug_) return {.code = "unavailable"};
  ZrvCosmetics::save_local(files_, state);
  return success();
}

Json MockCosmetics::coins() const {
  Json products = Json::array();
  for (const auto& [id, coins] : mock_crypto_coins) products.push_back({{"id", id}, {"crypto_coins", coins}});
  return {{"enabled", true}, {"coins", {"BTC", "ETH", "USDT"}}, {"products", std::move(products)}};
}

Json MockCosmetics::order(const std::string& cosmetic_id) const {
  return {{"order_id", make_uuid()},
          {"status", MOCK_STATUS[0]},
          {"btc_address", "no-address-pay-nothing"},
          {"btc_amount", "0.00020517"},
          {"sats", 20517},
          {"usd_cents", catalogue_.item(cosmetic_id)->price_cents},
          {"expires_at", ""},
          {"checkout_url", player_.exchange_widget_prefix() + "?to=BTC"},
          {"product", cosmetic_id}};
}

}  // namespace zrv
