// The store: gear for points, cash and gold, and packs of gold.
#include <algorithm>
#include <string_view>

#include "backend/handlers.h"
#include "backend/orders.h"
#include "backend/players.h"
#include "base/random.h"
#include "sim/content.h"
#include "sim/rules/weapons.h"

namespace zrv {

namespace {

struct Good {
  std::string_view id, kind, slot, name, description;
  int brox_points, cash, gold;  // all 0: everybody has it
};

// clang-format off
constexpr Good GOODS[] = {
  // id                 kind          slot          name                 description                       points  cash  gold
  {"p_9mm",            "weapon",     "pistol",     "Nine",              "Steady and honest.",                  0,    0,   0},
  {"p_deagle",         "weapon",     "pistol",     "Desert Hawk",       "Seven heavy reasons.",             1500, 2500,  60},
  {"p_auto",           "weapon",     "pistol",     "Machine Pistol",    "Empties itself in a breath.",      1500, 2500,  60},
  {"r_ak",             "weapon",     "rifle",      "Block AK",          "Made for the corner.",                0,    0,   0},
  {"r_m4",             "weapon",     "rifle",      "M4 Carbine",        "Fast and straight.",               2000, 3500,  80},
  {"r_scar",           "weapon",     "rifle",      "Heavy SCAR",        "Fewer rounds, more weight.",       2500, 4500, 100},
  {"s_sawed",          "weapon",     "shotgun",    "Sawed-Off",         "Two barrels, one chance.",            0,    0,   0},
  {"s_pump",           "weapon",     "shotgun",    "Pump Twelve",       "The sound alone clears a street.", 1500, 2500,  60},
  {"s_auto",           "weapon",     "shotgun",    "Auto Shotty",       "Keeps going.",                     2000, 3500,  80},
  {"mag_ext_pistol",   "magazine",   "mag_pistol", "Extended pistol magazine", "Half as much again.",       800, 1200,  30},
  {"mag_ext_rifle",    "magazine",   "mag_rifle",  "Extended rifle magazine",  "Half as much again.",       800, 1200,  30},
  {"mag_taped_pistol", "magazine",   "mag_pistol", "Taped pistol magazine",    "Reloads faster.",           800, 1200,  30},
  {"mag_taped_rifle",  "magazine",   "mag_rifle",  "Taped rifle magazine",     "Reloads faster.",           800, 1200,  30},
  {"mag_drum_pistol",  "magazine",   "mag_pistol", "Pistol drum",       "32 rounds, heavy and slow.",       1200, 1800,  45},
  {"mag_drum_rifle",   "magazine",   "mag_rifle",  "Rifle drum",        "75 rounds, heavy and slow.",       1200, 1800,  45},
  {"armor_light",      "armor",      "armor",      "Light vest",        "Takes half, weighs nothing.",      1000, 1500,  40},
  {"armor_heavy",      "armor",      "armor",      "Heavy vest",        "Takes more, slows you down.",      1800, 2800,  70},
  {"grenade",          "consumable", "",           "Grenade",           "One more to throw.",                100,  150,   5},
  {"medkit",           "consumable", "",           "Medkit",            "Back on your feet.",                150,  250,   8},
  {"hollow_points",    "consumable", "",           "Hollow points",     "For one match.",                    200,  300,  10},
};
// clang-format on

constexpr bool sold(std::string_view id) {
  return std::ranges::find(GOODS, id, &Good::id) != std::end(GOODS);
}
constexpr bool all_gear_is_sold() {
  for (std::size_t i = 0; i < ZrvRules::MODELS.size(); ++i)
    if (ZrvRules::MODELS.at(i).slot != Slot::special && !sold(names_of(Model()).at(i))) return false;
  for (const std::string_view id : names_of(Mag()))
    if (!id.empty() && !sold(id)) return false;
  return true;
}
static_assert(all_gear_is_sold(), "a row for each gun and magazine that players can choose");

bool free(const Good& good) {
  return good.cash == 0;
}

int price(const Good& good, std::string_view currency) {
  return currency == "brox_points" ? good.brox_points : currency == "cash" ? good.cash : good.gold;
}

Json offer(const Good& good, const Json& player, bool demo) {
  const bool consumable = good.kind == "consumable";
  Json item{{"id", good.id},
            {"kind", good.kind},
            {"name", good.name},
            {"description", good.description},
            {"owned", free(good) || holds(player["items"], good.id)},
            {"default_item", free(good)},
            {"earned_count", field(player["earned"], good.id)}};
  if (consumable) item["count"] = field(player["profile"]["inventory"], good.id);
  if (!good.slot.empty()) item["slot"] = good.slot;
  if (free(good)) return item;
  item["price_brox_points"] = good.brox_points;
  if (!demo) {
    item["price_cash"] = good.cash;
    item["price_gold"] = good.gold;
  }
  return item;
}

// A cosmetic costs gold; nothing else is known by that id.
Reply buy_cosmetic(Desk& desk, Json player, const std::string& id, const std::string& currency) {
  const CatalogItem* item = desk.content.cosmetics.item(id);
  if (!item || currency != "gold") return refuse(404, "not_found");
  Json& owned = player["profile"]["cosmetics"]["owned"];
  if (holds(owned, id)) return refuse(409, "already_owned");
  if (!pay(player, currency, item->price_gold)) return refuse(403, "insufficient_funds");
  owned.push_back(id);
  save_player(desk, player);
  return show_player(player);
}

}  // namespace

Reply show_store(Desk& desk, const Request& request) {
  const Json player = find_player(desk, request.player_id);
  Json items = Json::array();
  for (const Good& good : GOODS) items.push_back(offer(good, player, desk.options.demo));
  Json packs = Json::array();
  for (const PackOffer& pack : GOLD_PACKS) {
    if (!desk.options.demo) {
      packs.push_back(
          {{"id", pack.id}, {"name", pack.name}, {"gold", pack.gold}, {"price_cents", pack.cents}});
    }
  }
  return {200, {{"items", items}, {"packs", packs}}};
}

Reply buy_item(Desk& desk, const Request& request) {
  const std::string id = request.body["item_id"].get<std::string>();
  const std::string currency = request.body["currency"].get<std::string>();
  const std::int64_t quantity = request.body["quantity"].get<std::int64_t>();
  Json player = find_player(desk, request.player_id);
  const Good* good = std::ranges::find(GOODS, id, &Good::id);
  if (good == std::end(GOODS)) return buy_cosmetic(desk, player, id, currency);

  const bool consumable = good->kind == "consumable";
  if (free(*good) || quantity < 1 || quantity > (consumable ? 99 : 1)) return refuse(400, "invalid_request");
  const bool earns = currency == "brox_points";
  const bool has_it = holds(player["items"], id) && (!earns || !field(player["earned"], id).is_null());
  if (has_it) return refuse(409, "already_owned");
  if (!pay(player, currency, quantity * price(*good, currency))) return refuse(403, "insufficient_funds");
  if (consumable) {
    add(player["profile"]["inventory"], id, quantity);
    if (desk.options.demo) player["profile"]["earned_inventory"] = player["profile"]["inventory"];
  } else {
    add_once(player["items"], id);
    if (earns) add(player["earned"], id, 1);
  }
  save_player(desk, player);
  return show_player(player);
}

}  // namespace zrv
