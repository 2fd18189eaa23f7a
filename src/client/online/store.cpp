// The store, and the ways of paying with money.
#include <algorithm>

#include "client/online/app_coordinator.h"
#include "client/online/fields.h"
#include "sim/content.h"

namespace zrv {

namespace {

// Buys with the game's currencies and starts payments with money, all through request(). Purchases
// raise store_cache_generation_, which load_store() compares to notice that its list is out of
// date. Checkouts return the backend's answer to the caller, and a page opens only if its address
// starts with the expected prefix. With mock_cosmetics set, buying a cosmetic and the crypto calls
// are answered by the mock methods.
constexpr std::size_t MAX_COINS = 8;

ApiResponse refuse(std::string code) {
  return {.code = std::move(code)};
}

// Everything but letters, digits and "-._~", so that an id stays one part of the path.
std::string encode(std::string_view text) {
  // The slash in "a/b" is byte 0x2F: the high half gives 2, the low half F, and the result is
  // "a%2Fb".
  constexpr char HEX[] = "0123456789ABCDEF";
  std::string encoded;
  for (const char c : text) {
    // Where char is signed, a byte above 127 would be negative and index HEX out of range.
    const auto byte = static_cast<unsigned char>(c);
    // Setting bit 32 turns capitals into small letters, so one range test covers both: 'A' is 65
    // and becomes 97, which is 'a'.
    const bool plain = (byte | 32) >= 'a' && (byte | 32) <= 'z';
    if (plain || (byte >= '0' && byte <= '9') || byte == '-' || byte == '.' || byte == '_' || byte == '~') {
      encoded += c;
    } else {
      encoded += '%';
      encoded += HEX[byte >> 4];
      encoded += HEX[byte & 15];
    }
  }
  return encoded;
}

}  // namespace

Task<ApiResponse> ZrvAppCoordinator::load_store() {
  const std::string player = player_id();
  if (player.empty()) co_return refuse("account_required");
  for (;;) {
    // If the counter is 4 here and a purchase makes it 6 before the answer is back, the list is
    // read again. An unchanged counter ends the loop.
    const int purchases = store_cache_generation_;
    ApiRequest call{.path = "/v1/store", .response_record = "StoreDto"};
    ApiResponse response = co_await request("store:" + player, std::move(call));
    if (player != player_id()) co_return refuse("account_changed");
    if (response.ok && purchases != store_cache_generation_) continue;  // it shows the time before a purchase
    if (response.ok) store = read_store(response.body);
    co_return response;
  }
}

Task<ApiResponse> ZrvAppCoordinator::buy(std::string item_id, std::string currency, int quantity) {
  // Counted before sending and again after success: the first catches reads begun before the
  // purchase, the second those begun while it ran.
  ++store_cache_generation_;
  const std::string player = player_id();
  ApiRequest call =
      post("/v1/store/buy", {{"item_id", item_id}, {"currency", currency}, {"quantity", quantity}});
  call.request_record = "BuyRequest";
  call.response_record = "ProfileDto";
  ApiResponse response = co_await request("buy", std::move(call));
  // When the player has changed, the caller still gets the answer, but it must not overwrite the
  // new player's profile.
  if (response.ok && player == player_id()) {
    ++store_cache_generation_;
    store.reset();
    take_profile(read_profile(response.body));
  }
  co_return response;
}

Task<ApiResponse> ZrvAppCoordinator::buy_cosmetic(std::string cosmetic_id) {
  if (!content_.cosmetics.known(cosmetic_id)) co_return refuse("invalid_request");
  if (mock_cosmetics) co_return mock_purchase(cosmetic_id);
  Task<ApiResponse> buying = buy(std::move(cosmetic_id), "gold");
  ApiResponse response = co_await std::move(buying);
  // The purchase itself updates only the profile, so the owned items are read anew. Should that
  // fail, the purchase is still reported as done.
  if (response.ok) co_await load_cosmetics();
  co_return response;
}

// Does nothing when the call failed, the prefix does not match or no browser function is set, and
// the caller is not told.
void ZrvAppCoordinator::open_page(const ApiResponse& response, std::string_view prefix) {
  const std::string url = text_of(response.body, "checkout_url");
  if (response.ok && url.starts_with(prefix) && open_browser_) open_browser_(url);
}

Task<ApiResponse> ZrvAppCoordinator::gold_checkout(std::string pack_id, std::function<bool()> still_wanted) {
  ApiRequest call = post("/v1/store/whop/checkout", {{"pack_id", pack_id}});
  call.request_record = "CheckoutRequest";
  call.response_record = "CheckoutDto";
  ApiResponse response = co_await request("checkout", std::move(call));
  // Asked only now, since the player may have lost interest during the wait. No function means
  // yes.
  if (!still_wanted || still_wanted()) open_page(response, "https://");
  co_return response;
}

Task<Json> ZrvAppCoordinator::zinq_options() {
  ApiRequest call{.path = "/v1/store/zinq"};
  const ApiResponse response = co_await request("zinq_options:" + player_id(), std::move(call));
  // Null stands for switched off as well as for a failed call.
  co_return response.ok&& field(response.body, "enabled") == true ? response.body : Json();
}

Task<ApiResponse> ZrvAppCoordinator::zinq_checkout(std::string pack_id) {
  return request("zinq_checkout", post("/v1/store/zinq/checkout", {{"pack_id", pack_id}}));
}

Task<ApiResponse> ZrvAppCoordinator::zinq_order(std::string order_id) {
  // The order id is part of the action, so that a look at one order does not make the look at
  // another "busy".
  return request("zinq_order:" + player_id() + ":" + order_id,
                 {.path = "/v1/store/zinq/orders/" + encode(order_id)});
}

Task<ApiResponse> ZrvAppCoordinator::cosmetic_checkout(std::string cosmetic_id, std::string provider,
                                                       std::string coin) {
  const CatalogItem* item = content_.cosmetics.item(cosmetic_id);
  if (!item || item->price_cents <= 0 || (provider != "whop" && provider != "crypto")) {
    co_return refuse("invalid_request");
  }
  if (provider == "whop") {
    ApiRequest call = post("/v1/store/whop/checkout", {{"item_id", cosmetic_id}});
    ApiResponse response = co_await request("checkout", std::move(call));
    open_page(response, "https://");
    co_return response;
  }
  if (mock_cosmetics) co_return mock_crypto_order(cosmetic_id);
  if (coin.empty()) coin = "BTC";
  ApiRequest call = post("/v1/store/crypto/checkout", {{"item_id", cosmetic_id}, {"coin", coin}});
  ApiResponse response = co_await request("crypto_checkout", std::move(call));
  if (response.ok && !valid_crypto_order(response.body)) co_return refuse("invalid_response");
  // For other coins the exchange page opens; for BTC the caller has the address and the amount in
  // the answer.
  if (response.ok && coin != "BTC") open_crypto_checkout(response.body);
  co_return response;
}

bool ZrvAppCoordinator::valid_crypto_order(const Json& order) {
  return std::ranges::all_of(std::array{"order_id", "btc_address", "btc_amount", "status"},
                             [&](const char* key) { return !text_of(order, key).empty(); });
}

bool ZrvAppCoordinator::open_crypto_checkout(const Json& order) {
  const std::string url = text_of(order, "checkout_url");
  if (!url.starts_with(EXCHANGE_WIDGET_PREFIX) || !open_browser_) return false;
  open_browser_(url);
  return true;
}

// A product may have a list of its own.
Task<std::vector<std::string>> ZrvAppCoordinator::crypto_coins(std::string product_id) {
  if (mock_cosmetics) co_return mock_coins(product_id);
  ApiRequest call{.path = "/v1/store/crypto"};
  const ApiResponse response = co_await request("crypto_options", std::move(call));
  std::vector<std::string> codes;
  // Starts as the general list and gives way to the product's own, if that is an array. It may
  // point into response.body, which has to outlive the loops below.
  const Json* coins = &field(response.body, "coins");
  if (!response.ok || field(response.body, "enabled") != true || !coins->is_array()) co_return codes;
  for (const Json& product : field(response.body, "products")) {
    const Json& own = field(product, "crypto_coins");
    if (!product_id.empty() && field(product, "id") == product_id && own.is_array()) coins = &own;
  }
  for (const Json& coin : *coins) {
    // A coin may be an object with a code or plain text. Empty codes are skipped, and after eight
    // the rest is left out.
    std::string code = coin.is_object() ? text_of(coin, "code") : read_text(coin).value_or("");
    if (!code.empty() && codes.size() < MAX_COINS) codes.push_back(std::move(code));
  }
  co_return codes;
}

Task<ApiResponse> ZrvAppCoordinator::crypto_order(std::string order_id) {
  if (mock_cosmetics) co_return mock_crypto_status(order_id);
  ApiRequest call{.path = "/v1/store/crypto/orders/" + encode(order_id)};
  ApiResponse response = co_await request("crypto_order", std::move(call));
  if (response.ok && text_of(response.body, "status").empty()) co_return refuse("invalid_response");
  co_return response;
}

}  // namespace zrv
