// What the backend sells, and orders that are paid with money. Read from its answers.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/names.h"
#include "base/table.h"

namespace zrv {

enum class Currency : std::uint8_t { brox_points, cash, gold };
constexpr std::array<std::string_view, 3> names_of(Currency) {
  return {"brox_points", "cash", "gold"};
}

// Nothing: not sold for that.
using Prices = Table<Currency, std::optional<std::int64_t>>;

struct StoreItem {
  std::string id;
  std::string kind;  // "weapon", "magazine", "armor", "consumable"
  std::string name;
  std::string description;
  std::string slot;  // "pistol", "mag_rifle" ...; empty for consumables
  bool owned = false;
  bool default_item = false;  // everybody has it; not for sale
  int count = 0;              // of a consumable
  int earned_count = 0;
  Prices prices;
};

struct GoldPack {
  std::string id;
  std::string name;
  std::int64_t gold = 0;
  std::int64_t price_cents = 0;
};

struct StoreStock {
  std::vector<StoreItem> items;
  std::vector<GoldPack> packs;
};

// Gold paid in ZINQ from the player's own wallet. All is shown and compared as it came: check it before.
struct ZinqOrder {
  std::string order_id;
  std::string status;      // "pending", "confirming", "expired", "review_late", "credited"
  std::string amount;      // a decimal number
  std::string treasury;    // the address to pay
  std::string expires_at;  // UTC
  std::string reference;
};

// A cosmetic paid in Bitcoin.
struct CryptoOrder {
  std::string order_id;
  std::string status;  // "pending", "confirming", "completed", "expired", "review", "refunded"
  std::string btc_address;
  std::string btc_amount;
  std::string checkout_url;  // where other coins are exchanged; empty: nowhere
};

// Under the currencies' names, with `prefix` before each.
Prices read_prices(const Json& record, std::string_view prefix = "");
StoreStock read_store(const Json& record);
ZinqOrder read_zinq_order(const Json& record);
CryptoOrder read_crypto_order(const Json& record);
// Whether one could pay it.
bool valid_crypto_order(const CryptoOrder& order);

}  // namespace zrv
