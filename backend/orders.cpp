#include "backend/orders.h"

#include <algorithm>
#include <array>

#include "backend/handlers.h"
#include "backend/players.h"
#include "base/random.h"
#include "sim/content.h"

namespace zrv {

namespace {

constexpr std::int64_t ORDER_SECONDS = 30 * 60;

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

Reply open_order(Desk& desk, const Request& request, const Json& terms) {
  Json order{{"order_id", make_uuid()},
             {"status", "pending"},
             {"expires_at", utc_text(desk.now_s() + ORDER_SECONDS)}};
  order.update(terms);
  desk.records.save("order", order["order_id"].get<std::string>(),
                    {{"player_id", request.player_id}, {"what", request.body}, {"order", order}});
  return {200, order};
}

// Each look moves the order one step on, as a payment would.
Reply follow_order(Desk& desk, const Request& request, std::string_view last_status) {
  Json record = desk.records.find("order", request.ids[0]);
  if (record.is_null() || record["player_id"] != request.player_id) return refuse(404, "not_found");
  Json& status = record["order"]["status"];
  if (status == "pending") {
    status = "confirming";
  } else if (status == "confirming") {
    status = last_status;
    deliver(desk, request.player_id, record["what"]);
  }
  desk.records.save("order", request.ids[0], record);
  return {200, record["order"]};
}

}  // namespace

// There is no page to pay on, so the goods are there when the player comes back from it.
Reply check_out(Desk& desk, const Request& request) {
  if (!find_pack(field(request.body, "pack_id")) && !find_cosmetic(desk, field(request.body, "item_id"))) {
    return refuse(404, "not_found");
  }
  deliver(desk, request.player_id, request.body);
  return {200, {{"checkout_url", "https://checkout.invalid/" + make_uuid()}}};
}

Reply show_zinq(Desk& desk, const Request&) {
  return {200, {{"enabled", !desk.options.demo}}};
}

Reply order_zinq(Desk& desk, const Request& request) {
  const PackOffer* pack = find_pack(request.body["pack_id"]);
  if (!pack) return refuse(404, "not_found");
  return open_order(desk, request,
                    {{"amount", std::to_string(pack->cents)},
                     {"treasury", "0x" + std::string(40, '0')},
                     {"reference", "local"}});
}

Reply show_zinq_order(Desk& desk, const Request& request) {
  return follow_order(desk, request, "credited");
}

Reply show_crypto(Desk& desk, const Request&) {
  return {200, {{"enabled", !desk.options.demo}, {"coins", Json::array({"BTC"})}}};
}

Reply order_crypto(Desk& desk, const Request& request) {
  const CatalogItem* item = find_cosmetic(desk, field(request.body, "item_id"));
  if (!item) return refuse(404, "not_found");
  if (field(request.body, "coin") != "BTC") return refuse(400, "invalid_request");
  return open_order(desk, request,
                    {{"btc_address", "local"},
                     {"btc_amount", "0.00010000"},
                     {"sats", 10000},
                     {"usd_cents", item->price_cents},
                     {"product", item->id}});
}

Reply show_crypto_order(Desk& desk, const Request& request) {
  return follow_order(desk, request, "completed");
}

}  // namespace zrv
