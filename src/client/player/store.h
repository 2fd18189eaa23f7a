// What is bought: gear and cosmetics for what the player has earned, gold and cosmetics for money.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/signal.h"
#include "base/task.h"
#include "client/player/request_gate.h"
#include "client/player/store_records.h"

namespace zrv {

class Wardrobe;
class Player;
class ZrvCosmetics;
struct ApiResponse;

class Store {
 public:
  // Whether a browser shows the page.
  using Browser = std::function<bool(const std::string& url)>;

  Store(Player& player, Wardrobe& wardrobe, const ZrvCosmetics& catalogue, Browser open_browser);
  Store(const Store&) = delete;
  Store& operator=(const Store&) = delete;

  std::optional<StoreStock> stock;  // nothing until it is read, and after a purchase
  Task<Outcome> load_store();
  // While the answer to an item's last purchase is missing, `buy` asks for it and buys nothing else.
  Task<Outcome> buy(std::string item_id, Currency currency, int quantity = 1);
  Task<Outcome> buy_cosmetic(std::string cosmetic_id);
  std::vector<std::string> unanswered() const;  // those items

  // --- With money. A payment page opens in the browser, or the answer is "checkout_unavailable"; what was
  // paid comes with a later profile. Opens no page when `still_wanted` is set and doesn't answer true.
  Task<Outcome> gold_checkout(std::string pack_id, std::function<bool()> still_wanted = {});
  Task<Outcome> cosmetic_checkout(std::string cosmetic_id);

  // --- Gold for ZINQ.
  Task<bool> zinq_options();  // whether it can be had
  Task<OutcomeWith<ZinqOrder>> zinq_checkout(std::string pack_id);
  Task<OutcomeWith<ZinqOrder>> zinq_order(std::string order_id);

  // --- Cosmetics for Bitcoin, or for another coin that a page exchanges.
  Task<std::vector<std::string>> crypto_coins(std::string product_id = "");  // none: not to be had
  Task<OutcomeWith<CryptoOrder>> crypto_checkout(std::string cosmetic_id, std::string coin = "BTC");
  Task<OutcomeWith<std::string>> crypto_order(std::string order_id);  // its status
  // Whether there is a page that takes other coins for the order, and whether a browser shows it.
  bool exchanges(const CryptoOrder& order) const;
  bool open_crypto_checkout(const CryptoOrder& order);

 private:
  // Only an address that begins with the prefix.
  bool open_page(const std::string& url, std::string_view prefix);
  bool sold_for_money(std::string_view cosmetic_id) const;

  Player& player_;
  Wardrobe& wardrobe_;
  const ZrvCosmetics& catalogue_;
  const Browser open_browser_;
  Connection player_change_;
};

}  // namespace zrv
