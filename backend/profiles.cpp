// What a player looks like and carries.
#include <algorithm>

#include "backend/handlers.h"
#include "backend/players.h"
#include "sim/content.h"
#include "sim/rules/avatar.h"
#include "sim/rules/loadout.h"

namespace zrv {

namespace {

constexpr std::int64_t HERO_POINTS = 2000;

Reply save_and_show(Desk& desk, const Json& player) {
  save_player(desk, player);
  return show_player(player);
}

Reply equip_tag(Desk& desk, Json player, const Json& tag) {
  if (!holds(player["profile"]["unlocks"], tag)) return refuse(403, "not_owned");
  player["profile"]["equipped_cosmetic_id"] = tag;
  return save_and_show(desk, player);
}

int tier_of(const Json& cosmetics, std::string_view skin) {
  for (const Json& entry : cosmetics["skins"]) {
    if (entry["item_id"] == skin) return entry["tier"].get<int>();
  }
  return 1;
}

// The lists of records that the profile keeps in place of maps.
void set_entry(Json& list, const char* key, const std::string& name, const char* value_key,
               const Json& value) {
  for (std::size_t i = 0; i < list.size(); ++i) {
    if (list[i][key] == name) {
      list.erase(i);
      break;
    }
  }
  if (!value.is_null()) list.push_back({{key, name}, {value_key, value}});
}

}  // namespace

Reply show_profile(Desk& desk, const Request& request) {
  return show_player(find_player(desk, request.player_id));
}

Reply save_avatar(Desk& desk, const Request& request) {
  if (!ZrvRules::avatar_valid(request.body["avatar"])) return refuse(400, "invalid_request");
  Json player = find_player(desk, request.player_id);
  player["avatar"] = request.body["avatar"];
  return save_and_show(desk, player);
}

// A loadout always names three weapons: where the player has chosen none, the default.
Reply save_loadout(Desk& desk, const Request& request) {
  Json player = find_player(desk, request.player_id);
  Json loadout = request.body;
  for (const auto& [slot, model] :
       {std::pair{"pistol", "p_9mm"}, {"rifle", "r_ak"}, {"shotgun", "s_sawed"}}) {
    if (field(loadout, slot).is_null()) loadout[slot] = model;
    if (loadout[slot] != model && !holds(player["items"], loadout[slot])) return refuse(403, "not_owned");
  }
  for (const char* slot : {"mag_pistol", "mag_rifle", "armor"}) {
    const Json& item = field(loadout, slot);
    if (!item.is_null() && !holds(player["items"], item)) return refuse(403, "not_owned");
  }
  if (!ZrvRules::loadout_valid(ZrvLoadout::from_api(loadout))) return refuse(400, "invalid_request");
  player["profile"]["loadout"] = loadout;
  return save_and_show(desk, player);
}

Reply unlock_tag(Desk& desk, const Request& request) {
  const Json& tag = request.body["cosmetic_id"];
  const std::int64_t price = tag_price(tag.get<std::string>());
  if (price <= 0) return refuse(404, "not_found");
  Json player = find_player(desk, request.player_id);
  if (!holds(player["profile"]["unlocks"], tag)) {
    if (!pay(player, "cosmetic_credits", price)) return refuse(403, "insufficient_funds");
    player["profile"]["unlocks"].push_back(tag);
  }
  return save_and_show(desk, player);
}

// Two kinds of body: a nameplate tag, or an item of the catalogue for one of its slots.
Reply equip_cosmetic(Desk& desk, const Request& request) {
  Json player = find_player(desk, request.player_id);
  if (request.body.contains("cosmetic_id")) return equip_tag(desk, player, request.body["cosmetic_id"]);
  const auto slot = read_text(field(request.body, "slot"));
  const Json& item = field(request.body, "item_id");
  if (!slot || !ZrvCosmetics::valid_slot(*slot)) return refuse(400, "invalid_request");

  Json& cosmetics = player["profile"]["cosmetics"];
  const auto finish = read_text(field(request.body, "finish"), 1);
  if (item.is_null()) {
    cosmetics["equipped"].erase(*slot);
  } else {
    const std::string id = read_text(item).value_or("");
    if (!desk.content.cosmetics.fits(*slot, id)) return refuse(400, "invalid_request");
    if (!holds(cosmetics["owned"], id)) return refuse(403, "not_owned");
    if (finish && !desk.content.cosmetics.valid_finish(id, *finish, tier_of(cosmetics, id))) {
      return refuse(403, "finish_locked");
    }
    cosmetics["equipped"][*slot] = id;
  }
  set_entry(cosmetics["finishes"], "slot", *slot, "finish",
            finish && !item.is_null() ? Json(*finish) : Json());
  player["profile"]["equipped"] = cosmetics["equipped"];
  return save_and_show(desk, player);
}

Reply upgrade_skin(Desk& desk, const Request& request) {
  const std::string id = read_text(field(request.body, "item_id")).value_or("");
  const std::string currency = read_text(field(request.body, "currency")).value_or("");
  const CatalogItem* item = desk.content.cosmetics.item(id);
  if (!item || item->kind != "weapon_skin" || (currency != "gold" && currency != "cash")) {
    return refuse(400, "invalid_request");
  }
  Json player = find_player(desk, request.player_id);
  Json& profile = player["profile"];
  if (!holds(profile["cosmetics"]["owned"], id)) return refuse(403, "not_owned");
  const int tier = tier_of(profile["cosmetics"], id) + 1;
  const Json& prices = field(field(*item->source, "upgrades"), std::to_string(tier));
  const auto price = read_whole(field(prices, currency), 0, INT32_MAX);
  if (!price) return refuse(409, "max_tier");
  if (!pay(player, currency, *price)) return refuse(403, "insufficient_funds");
  set_entry(profile["cosmetics"]["skins"], "item_id", id, "tier", tier);
  save_player(desk, player);
  return {200, {{"gold", field(profile, "gold")}, {"cash", field(profile, "cash")}}};
}

Reply show_heroes(Desk& desk, const Request&) {
  Json offers = Json::array();
  for (const HeroEntry& hero : desk.content.heroes.entries()) {
    offers.push_back({{"id", hero.id}, {"name", hero.name}, {"brox_points", HERO_POINTS}});
  }
  return {200, {{"offers", offers}}};
}

Reply choose_hero(Desk& desk, const Request& request) {
  Json player = find_player(desk, request.player_id);
  Json& heroes = player["profile"]["heroes"];
  if (!holds(heroes["owned"], request.body["hero_id"])) return refuse(403, "not_owned");
  heroes["selected"] = request.body["hero_id"];
  return save_and_show(desk, player);
}

Reply unlock_hero(Desk& desk, const Request& request) {
  const Json& hero = request.body["hero_id"];
  if (!desk.content.heroes.known(hero.get<std::string>())) return refuse(404, "not_found");
  Json player = find_player(desk, request.player_id);
  Json& heroes = player["profile"]["heroes"];
  if (!holds(heroes["earned"], hero) && !pay(player, "brox_points", HERO_POINTS)) {
    return refuse(403, "insufficient_funds");
  }
  add_once(heroes["owned"], hero);
  add_once(heroes["earned"], hero);
  heroes["selected"] = hero;
  return save_and_show(desk, player);
}

}  // namespace zrv
