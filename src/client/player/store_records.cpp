#include "client/player/store_records.h"

#include "client/player/fields.h"

namespace zrv {

Prices read_prices(const Json& record, std::string_view prefix) {
  Prices prices;
  for (const Currency currency : {Currency::brox_points, Currency::cash, Currency::gold}) {
    const Json& price = field(record, std::string(prefix).append(text(currency)));
    prices[currency] = read_whole(price, 0, std::numeric_limits<std::int64_t>::max());
  }
  return prices;
}

StoreStock read_store(const Json& record) {
  StoreStock stock;
  for (const Json& item : field(record, "items")) {
    stock.items.push_back({.id = text_of(item, "id"),
                           .kind = text_of(item, "kind"),
                           .name = text_of(item, "name"),
                           .description = text_of(item, "description"),
                           .slot = text_of(item, "slot"),
                           .owned = flag_of(item, "owned"),
                           .default_item = flag_of(item, "default_item"),
                           .count = whole_of(item, "count"),
                           .earned_count = whole_of(item, "earned_count"),
                           .prices = read_prices(item, "price_")});
  }
  for (const Json& pack : field(record, "packs")) {
    stock.packs.push_back({.id = text_of(pack, "id"),
                           .name = text_of(pack, "name"),
                           .gold = whole_of<std::int64_t>(pack, "gold"),
                           .price_cents = whole_of<std::int64_t>(pack, "price_cents")});
  }
  return stock;
}

ZinqOrder read_zinq_order(const Json& record) {
  const Json& reference = field(record, "reference");
  return {.order_id = text_of(record, "order_id"),
          .status = text_of(record, "status"),
          .amount = text_of(record, "amount"),
          .treasury = text_of(record, "treasury"),
          .expires_at = text_of(record, "expires_at"),
          .reference = reference.is_null() ? "" : to_text(reference)};
}

CryptoOrder read_crypto_order(const Json& record) {
  return {.order_id = text_of(record, "order_id"),
          .status = text_of(record, "status"),
          .btc_address = text_of(record, "btc_address"),
          .btc_amount = text_of(record, "btc_amount"),
          .checkout_url = text_of(record, "checkout_url")};
}

bool valid_crypto_order(const CryptoOrder& order) {
  return !order.order_id.empty() && !order.status.empty() && !order.btc_address.empty() &&
         !order.btc_amount.empty();
}

}  // namespace zrv
