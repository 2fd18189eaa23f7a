#include "client/player/store.h"

#include <algorithm>

#include "client/player/calls.h"
#include "client/player/fields.h"
#include "client/player/player.h"
#include "client/player/wardrobe.h"
#include "net/api_client.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_COINS = 8;
constexpr std::string_view SECURE = "https://";

// The coins for a product, which may have a list of its own.
std::vector<std::string> coins_in(const Json& options, const std::string& product_id) {
  const Json* coins = &field(options, "coins");
  if (field(options, "enabled") != true || !coins->is_array()) return {};
  for (const Json& product : field(options, "products")) {
    const Json& own = field(product, "crypto_coins");
    if (!product_id.empty() && field(product, "id") == product_id && own.is_array()) coins = &own;
  }
  std::vector<std::string> codes;
  for (const Json& coin : *coins) {
    std::string code = coin.is_object() ? text_of(coin, "code") : read_text(coin).value_or("");
    if (!code.empty() && codes.size() < MAX_COINS) codes.push_back(std::move(code));
  }
  return codes;
}

}  // namespace

Store::Store(Player& player, Wardrobe& wardrobe, const ZrvCosmetics& catalogue, Browser open_browser)
    : player_(player),
      wardrobe_(wardrobe),
      catalogue_(catalogue),
      open_browser_(std::move(open_browser)),
      player_change_(player.player_changed.connect([this] { stock.reset(); })) {}

Task<Outcome> Store::load_store() {
  const std::string player = player_.session_player_id();
  if (player.empty()) co_return Outcome{.code = "account_required"};
  const ApiResponse response = co_await player_.read(calls::store);
  if (player != player_.session_player_id()) co_return Outcome{.code = "account_changed"};
  if (response.ok) stock = read_store(response.body);
  co_return outcome_of(response);
}

Task<Outcome> Store::buy(std::string item_id, Currency currency, int quantity) {
  Json body{{"item_id", item_id}, {"currency", text(currency)}, {"quantity", quantity}};
  const bool of_earlier = player_.resume_payment(calls::buy, body);
  Outcome bought = co_await player_.change_profile(calls::buy, std::move(body));
  bought.of_earlier = of_earlier;
  if (bought.ok) {
    stock.reset();
    player_.changed.emit();
  }
  co_return bought;
}

std::vector<std::string> Store::unanswered() const {
  return player_.unanswered(calls::buy);
}

Task<Outcome> Store::buy_cosmetic(std::string cosmetic_id) {
  if (!catalogue_.known(cosmetic_id)) co_return Outcome{.code = "invalid_request"};
  const Outcome bought = co_await buy(std::move(cosmetic_id), Currency::gold);
  if (bought.ok) co_await wardrobe_.load_cosmetics();
  co_return bought;
}

bool Store::open_page(const std::string& url, std::string_view prefix) {
  return url.starts_with(prefix) && open_browser_ && open_browser_(url);
}

Task<Outcome> Store::gold_checkout(std::string pack_id, std::function<bool()> still_wanted) {
  Json body{{"pack_id", pack_id}};
  const ApiResponse response = co_await player_.request(calls::gold_checkout, std::move(body));
  const bool wanted = !still_wanted || still_wanted();
  if (response.ok && wanted && !open_page(text_of(response.body, "checkout_url"), SECURE))
    co_return Outcome{.code = "checkout_unavailable"};
  co_return outcome_of(response);
}

// Nobody pays money for what he may already have paid for in gold.
bool Store::sold_for_money(std::string_view cosmetic_id) const {
  const CatalogItem* item = catalogue_.item(cosmetic_id);
  return item && item->price_cents > 0 && std::ranges::count(unanswered(), cosmetic_id) == 0;
}

Task<Outcome> Store::cosmetic_checkout(std::string cosmetic_id) {
  if (!sold_for_money(cosmetic_id)) co_return Outcome{.code = "invalid_request"};
  Json body{{"item_id", cosmetic_id}};
  const ApiResponse response = co_await player_.request(calls::card_checkout, std::move(body));
  if (response.ok && !open_page(text_of(response.body, "checkout_url"), SECURE))
    co_return Outcome{.code = "checkout_unavailable"};
  co_return outcome_of(response);
}

Task<bool> Store::zinq_options() {
  const ApiResponse response = co_await player_.read(calls::zinq_options);
  const bool enabled = response.ok && flag_of(response.body, "enabled");
  co_return enabled;
}

Task<OutcomeWith<ZinqOrder>> Store::zinq_checkout(std::string pack_id) {
  Json body{{"pack_id", pack_id}};
  const ApiResponse response = co_await player_.request(calls::zinq_checkout, std::move(body));
  co_return OutcomeWith<ZinqOrder>{outcome_of(response), read_zinq_order(response.body)};
}

Task<OutcomeWith<ZinqOrder>> Store::zinq_order(std::string order_id) {
  const ApiResponse response = co_await player_.read(calls::zinq_order, std::move(order_id));
  co_return OutcomeWith<ZinqOrder>{outcome_of(response), read_zinq_order(response.body)};
}

Task<std::vector<std::string>> Store::crypto_coins(std::string product_id) {
  const ApiResponse response = co_await player_.read(calls::crypto_options);
  co_return response.ok ? coins_in(response.body, product_id) : std::vector<std::string>();
}

Task<OutcomeWith<CryptoOrder>> Store::crypto_checkout(std::string cosmetic_id, std::string coin) {
  using Ordered = OutcomeWith<CryptoOrder>;
  if (!sold_for_money(cosmetic_id)) co_return Ordered{{.code = "invalid_request"}};
  Json body{{"item_id", cosmetic_id}, {"coin", coin}};
  const ApiResponse response = co_await player_.request(calls::crypto_checkout, std::move(body));
  Ordered ordered{outcome_of(response), read_crypto_order(response.body)};
  if (response.ok && !valid_crypto_order(ordered.value)) co_return Ordered{{.code = "invalid_response"}};
  co_return ordered;
}

// A prefix that leaves the host open would let any page pass.
bool Store::exchanges(const CryptoOrder& order) const {
  const std::string& prefix = player_.exchange_widget_prefix();
  const std::size_t host_end = prefix.starts_with(SECURE) ? prefix.find('/', SECURE.size()) : prefix.npos;
  return host_end != prefix.npos && host_end > SECURE.size() && order.checkout_url.starts_with(prefix);
}

bool Store::open_crypto_checkout(const CryptoOrder& order) {
  return exchanges(order) && open_page(order.checkout_url, SECURE);
}

Task<OutcomeWith<std::string>> Store::crypto_order(std::string order_id) {
  using Status = OutcomeWith<std::string>;
  const ApiResponse response = co_await player_.read(calls::crypto_order, std::move(order_id));
  Status status{outcome_of(response), text_of(response.body, "status")};
  if (response.ok && status.value.empty()) co_return Status{{.code = "invalid_response"}};
  co_return status;
}

}  // namespace zrv
