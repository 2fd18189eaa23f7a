#include "backend/orders.h"

#include <algorithm>
#include <array>

#include "backend/handlers.h"
#include "backend/players.h"
#include "base/log.h"
#include "base/random.h"
#include "sim/content.h"

namespace zrv {

namespace {

constexpr std::int64_t ORDER_SECONDS = 30 * 60;
constexpr std::array<std::string_view, 2> COINS{"BTC", "ETH"};

const PackOffer* find_pack(const Json& id) {
  const auto* pack = std::ranges::find(GOLD_PACKS, read_text(id).value_or(""), &PackOffer::id);
  return pack == std::end(GOLD_PACKS) ? nullptr : pack;
}

const CatalogItem* find_cosmetic(const Desk& desk, const Json& id) {
  const CatalogItem* item = desk.content.cosmetics.item(read_text(id).value_or(""));
  return item && item->price_cents > 0 ? item : nullptr;
}

// `order` names a pack or a cosmetic.
void deliver(Desk& desk, const std::string& player_id, const Json& order) {
  Json player = find_player(desk, player_id);
  if (const PackOffer* pack = find_pack(field(order, "pack_id"))) {
    add(player["profile"], "gold", pack->gold);
  } else {
    add_once(player["profile"]["cosmetics"]["owned"], order["item_id"]);
  }
  save_player(desk, player);
}

bool owns(Desk& desk, const Request& request, const Json& cosmetic_id) {
  return holds(find_player(desk, request.player_id)["profile"]["cosmetics"]["owned"], cosmetic_id);
}

// Somebody without a mail address could never come back for his gold.
bool has_address(Desk& desk, const Request& request) {
  return find_player(desk, request.player_id).contains("email");
}

Json open_order(Desk& desk, const Request& request, std::string_view kind, const Json& terms) {
  const std::string id = make_uuid();
  Json order{{"order_id", id}, {"status", "pending"}, {"expires_at", utc_text(desk.now_s() + ORDER_SECONDS)}};
  order.update(terms);
  const std::string page = desk.options.address + "/pay/" + id;
  desk.records.save(
      "order", id,
      {{"player_id", request.player_id}, {"kind", kind}, {"what", request.body}, {"order", order}});
  print_diagnostic({{"pay", page}, {"for", request.body}});
  order["checkout_url"] = page;
  return order;
}

Reply show_order(Desk& desk, const Request& request) {
  const Json record = desk.records.find("order", request.ids[0]);
  if (record.is_null() || record["player_id"] != request.player_id) return refuse(404, "not_found");
  return {200, record["order"]};
}

// clang-format off
struct Outcome { std::string_view kind, caption, status; bool delivers = false; };
constexpr Outcome OUTCOMES[] = {
  {"card",   "Pay",         "paid",        true},
  {"card",   "Cancel",      "cancelled"},
  {"zinq",   "confirming",  "confirming"},
  {"zinq",   "credited",    "credited",    true},
  {"zinq",   "expired",     "expired"},
  {"zinq",   "review_late", "review_late"},
  {"crypto", "confirming",  "confirming"},
  {"crypto", "completed",   "completed",   true},
  {"crypto", "expired",     "expired"},
  {"crypto", "review",      "review"},
  {"crypto", "refunded",    "refunded"},
};
// clang-format on

// The order's page has only words of our own: nothing that a caller sends stands on it.
std::string page_of(const Json& record) {
  std::string page =
      "<!doctype html><meta charset=utf-8><meta name=viewport content='width=device-width'>"
      "<title>Payment</title><style>body{font:18px sans-serif;max-width:24em;margin:3em auto;padding:0 1em}"
      "button{display:block;width:100%;font:inherit;padding:.8em;margin:.5em 0}</style>"
      "<h1>Test payment</h1><p>No money moves here. Status: <b>" +
      record["order"]["status"].get<std::string>() + "</b></p><form method=post>";
  for (const Outcome& outcome : OUTCOMES)
    if (record["kind"] == outcome.kind)
      page += "<button name=status value='" + std::string(outcome.status) + "'>" +
              std::string(outcome.caption) + "</button>";
  return page + "</form>";
}

}  // namespace

HttpAnswer payment_page(Desk& desk, const HttpCall& call) {
  const auto html = [](int status, std::string page) {
    return HttpAnswer{status, std::move(page), "text/html; charset=utf-8"};
  };
  const std::string id = call.path.substr(PAYMENT_PAGES.size());
  Json record = desk.records.find("order", id);
  if (record.is_null() || find_player(desk, record["player_id"].get<std::string>()).is_null())
    return html(404, "No such order.");
  if (call.method == "GET") return html(200, page_of(record));
  const auto* chosen = std::ranges::find_if(OUTCOMES, [&](const Outcome& outcome) {
    return record["kind"] == outcome.kind && call.body == "status=" + std::string(outcome.status);
  });
  if (chosen == std::end(OUTCOMES)) return html(400, "No such outcome.");
  record["order"]["status"] = chosen->status;
  // However often somebody presses, it is delivered once.
  if (chosen->delivers && !record.contains("delivered")) {
    deliver(desk, record["player_id"].get<std::string>(), record["what"]);
    record["delivered"] = true;
  }
  desk.records.save("order", id, record);
  return html(200, page_of(record));
}

Reply check_out(Desk& desk, const Request& request) {
  const bool gold = find_pack(field(request.body, "pack_id"));
  if (!gold && !find_cosmetic(desk, field(request.body, "item_id"))) return refuse(404, "not_found");
  if (gold && !has_address(desk, request)) return refuse(403, "account_required");
  if (!gold && owns(desk, request, request.body["item_id"])) return refuse(409, "already_owned");
  return {200, {{"checkout_url", open_order(desk, request, "card", Json::object())["checkout_url"]}}};
}

Reply show_zinq(Desk& desk, const Request&) {
  return {200, {{"enabled", !desk.options.demo}}};
}

Reply order_zinq(Desk& desk, const Request& request) {
  const PackOffer* pack = find_pack(request.body["pack_id"]);
  if (!pack) return refuse(404, "not_found");
  if (!has_address(desk, request)) return refuse(403, "account_required");
  return {200, open_order(desk, request, "zinq",
                          {{"amount", std::to_string(pack->cents)},
                           {"treasury", "0x" + std::string(40, '0')},
                           {"reference", "local"}})};
}

Reply show_zinq_order(Desk& desk, const Request& request) {
  return show_order(desk, request);
}

Reply show_crypto(Desk& desk, const Request&) {
  return {200, {{"enabled", !desk.options.demo}, {"coins", COINS}}};
}

Reply order_crypto(Desk& desk, const Request& request) {
  const CatalogItem* item = find_cosmetic(desk, field(request.body, "item_id"));
  if (!item) return refuse(404, "not_found");
  if (owns(desk, request, item->id)) return refuse(409, "already_owned");
  if (!std::ranges::count(COINS, read_text(field(request.body, "coin")).value_or("")))
    return refuse(400, "invalid_request");
  return {200, open_order(desk, request, "crypto",
                          {{"btc_address", "local"},
                           {"btc_amount", "0.00010000"},
                           {"sats", 10000},
                           {"usd_cents", item->price_cents},
                           {"product", item->id}})};
}

Reply show_crypto_order(Desk& desk, const Request& request) {
  return show_order(desk, request);
}

}  // namespace zrv
