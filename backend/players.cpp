#include "backend/players.h"

#include <algorithm>

#include "base/random.h"
#include "base/resources.h"
#include "sim/content.h"
#include "sim/rules/tag_prices.h"

namespace zrv {

namespace {

constexpr std::int64_t XP_PER_MINUTE = 100;
constexpr std::int64_t XP_PER_LEVEL = 1000;
constexpr std::int64_t CREDITS_PER_MATCH = 25;
constexpr std::int64_t CASH_PER_WIN = 200;
constexpr std::int64_t CASH_PER_CAPTURE = 25;

// New players have enough of everything to try the store.
Json first_profile(const std::string& player_id, bool demo) {
  Json profile = parse_json(R"({"name":null,"brox_points":5000,"cash":5000,"gold":500,"cosmetic_credits":1500,
      "xp":0,"level":1,"unlocks":["block_regular"],"equipped_cosmetic_id":null,
      "loadout":{"pistol":"p_9mm","rifle":"r_ak","shotgun":"s_sawed"},
      "inventory":{"grenade":2,"medkit":1,"hollow_points":0},
      "heroes":{"owned":[],"earned":[],"selected":null},
      "cosmetics":{"owned":[],"equipped":{},"skins":[],"finishes":[]},"equipped":{}})")
                     .value();
  profile["player_id"] = player_id;
  if (demo) {  // only what can be earned
    profile.erase("cash");
    profile.erase("gold");
    profile["earned_inventory"] = profile["inventory"];
  }
  return profile;
}

const TagPrices& tag_prices() {
  static const TagPrices PRICES = read_tag_prices(shipped_resources());
  return PRICES;
}

// Tags come by themselves once there is as much experience as they cost.
void book_xp(Json& profile, std::int64_t amount) {
  add(profile, "xp", amount);
  const auto xp = profile["xp"].get<std::int64_t>();
  profile["level"] = 1 + xp / XP_PER_LEVEL;
  for (std::size_t tag = 0; tag < tag_prices().size(); ++tag)
    if (tag_prices()[tag] > 0 && xp >= tag_prices()[tag])
      add_once(profile["unlocks"], ZrvCosmeticLabels::NAMES[tag].id);
}

std::int64_t count(const Json& value) {
  return read_whole(value, 0, 10000).value_or(0);
}

std::int64_t brox_points(const BroxRewards& rewards, const Json& member) {
  const Json& stats = field(member, "brox_stats");
  return count(field(stats, "eligible_kills")) * rewards.kill +
         count(field(stats, "assists")) * rewards.assist +
         count(field(stats, "firefighters")) * rewards.firefighter +
         count(field(member, "captures")) * rewards.capture;
}

// Without crews there is one winner.
bool won(const Json& submission, const Json& member) {
  const Json& winner = field(submission, "winner_actor_id");
  return winner.is_null() ? submission["winner"] == member["team"] : winner == member["actor_id"];
}

std::int64_t cash(const Json& submission, const Json& member) {
  return (won(submission, member) ? CASH_PER_WIN : 0) + count(field(member, "captures")) * CASH_PER_CAPTURE;
}

}  // namespace

Json find_player(Desk& desk, std::string_view player_id) {
  return desk.records.find("player", player_id);
}

void save_player(Desk& desk, const Json& player) {
  desk.records.save("player", player["player_id"].get<std::string>(), player);
}

Json make_player(Desk& desk) {
  const std::string id = make_uuid();
  return {{"player_id", id},
          {"play_session_id", make_uuid()},
          {"items", Json::array()},
          {"earned", Json::object()},
          {"profile", first_profile(id, desk.options.demo)}};
}

Reply show_player(const Json& player) {
  return {200, player["profile"]};
}

void add(Json& record, std::string_view key, std::int64_t amount) {
  const std::int64_t before = read_whole(field(record, key), 0, INT64_MAX).value_or(0);
  record[std::string(key)] = std::max<std::int64_t>(0, before + amount);
}

bool pay(Json& player, std::string_view currency, std::int64_t price) {
  Json& profile = player["profile"];
  const auto purse = read_whole(field(profile, currency), 0, INT64_MAX);
  if (!purse || *purse < price) return false;
  add(profile, currency, -price);
  return true;
}

bool holds(const Json& list, const Json& value) {
  return std::ranges::find(list, value) != list.end();
}

void add_once(Json& list, const Json& value) {
  if (!holds(list, value)) list.push_back(value);
}

bool has_blocked(Desk& desk, const Json& one, const Json& other) {
  return std::ranges::any_of(desk.records.all("block"), [&](const auto& entry) {
    return entry.second["player_id"] == one && entry.second["body"]["target_player_id"] == other;
  });
}

void take_along(Desk& desk, Json& account, Json guest) {
  Json& to = account["profile"];
  Json& from = guest["profile"];
  const Json first = first_profile(guest["player_id"].get<std::string>(), desk.options.demo);
  for (const char* purse : {"brox_points", "cash", "gold", "cosmetic_credits", "xp"}) {
    const auto in = [&](const Json& profile) {
      return read_whole(field(profile, purse), 0, INT64_MAX).value_or(0);
    };
    // What every guest begins with stays behind.
    if (to.contains(purse)) add(to, purse, std::max<std::int64_t>(0, in(from)-in(first)));
    if (from.contains(purse)) from[purse] = field(first, purse);
  }
  for (const auto& [item, count] : first["inventory"].items()) {
    const std::int64_t more = from["inventory"][item].get<std::int64_t>() - count.get<std::int64_t>();
    if (more > 0) add(to["inventory"], item, more);
  }
  from["inventory"] = first["inventory"];
  if (to.contains("earned_inventory")) to["earned_inventory"] = to["inventory"];
  book_xp(to, 0);
  const auto unite = [](Json& list, Json& other) {
    for (const Json& item : other) add_once(list, item);
    other = Json::array();
  };
  unite(account["items"], guest["items"]);
  unite(to["unlocks"], from["unlocks"]);
  unite(to["heroes"]["owned"], from["heroes"]["owned"]);
  unite(to["heroes"]["earned"], from["heroes"]["earned"]);
  unite(to["cosmetics"]["owned"], from["cosmetics"]["owned"]);
  Json& skins = to["cosmetics"]["skins"];
  for (const Json& skin : from["cosmetics"]["skins"]) {
    const auto own =
        std::ranges::find(skins, skin["item_id"], [](const Json& one) { return one["item_id"]; });
    if (own == skins.end())
      skins.push_back(skin);
    else if ((*own)["tier"] < skin["tier"])
      *own = skin;
  }
  from["cosmetics"]["skins"] = Json::array();
  // Open orders and rewards are delivered to the account, and whom he has blocked stays out.
  for (const char* kind : {"order", "intent", "block", "feedback"}) {
    for (auto& [id, record] : desk.records.all(kind)) {
      if (record["player_id"] != guest["player_id"]) continue;
      record["player_id"] = account["player_id"];
      desk.records.save(kind, id, record);
    }
  }
  for (const auto& [item, count] : guest["earned"].items()) account["earned"][item] = count;
  save_player(desk, guest);
}

std::int64_t tag_price(std::string_view id) {
  const auto* tag = std::ranges::find(ZrvCosmeticLabels::NAMES, id, &ZrvCosmeticLabels::Tag::id);
  return tag == ZrvCosmeticLabels::NAMES.end()
             ? 0
             : tag_prices()[static_cast<std::size_t>(tag - ZrvCosmeticLabels::NAMES.begin())];
}

void book_result(Desk& desk, const Json& submission) {
  if (submission["reason"] == "cancelled") return;
  for (const Json& member : submission["roster"]) {
    const std::string id = read_text(field(member, "player_id")).value_or("");
    Json player = id.empty() ? Json() : find_player(desk, id);
    if (player.is_null()) continue;
    Json& profile = player["profile"];
    book_xp(profile, XP_PER_MINUTE * member["participation_seconds"].get<std::int64_t>() / 60);
    if (!member["abandoned"].get<bool>()) {
      add(profile, "cosmetic_credits", CREDITS_PER_MATCH);
      if (!desk.options.demo) add(profile, "cash", cash(submission, member));
    }
    add(profile, "brox_points", brox_points(desk.content.brox_rewards, member));
    for (const auto& [item, count] : field(member, "consumables_used").items()) {
      add(profile["inventory"], item, -count.get<std::int64_t>());
    }
    if (profile.contains("earned_inventory")) profile["earned_inventory"] = profile["inventory"];
    save_player(desk, player);
  }
}

}  // namespace zrv
