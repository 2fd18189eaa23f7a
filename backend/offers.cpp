// Between two matches: rewards for watched advertisements, and what players agree to have measured.
#include "backend/handlers.h"
#include "backend/matches.h"
#include "backend/players.h"
#include "base/hash.h"
#include "base/random.h"

namespace zrv {

namespace {

constexpr std::int64_t OFFER_SECONDS = 15 * 60;
constexpr std::int64_t REWARD_CREDITS = 100;
constexpr std::int64_t REWARD_CASH = 150;
constexpr std::int64_t MEASURED_SECONDS = 30;

Reply show_intent(const Json& intent) {
  Json shown = intent;
  shown["reward_amount"] = REWARD_CREDITS;
  shown["reward_type"] = "cosmetic_credits";
  return {200, shown};
}

bool was_played(const Json& match, std::string_view player_id) {
  return field(match, "state") == "finished" && match["result"]["reason"] != "cancelled" &&
         took_part(match, player_id);
}

// What an event is about. It happens once, however often it is told.
std::string subject_of(const Json& event) {
  const Json& payload = event["payload"];
  for (const char* key : {"match_id", "intent_id"})
    if (const auto id = read_text(field(payload, key))) return *id;
  return event["play_session_id"].get<std::string>();
}

}  // namespace

// There is one reward for each match and placement, however often somebody asks.
Reply reserve_reward(Desk& desk, const Request& request) {
  const std::string match_id = request.body["match_id"], placement = request.body["placement"];
  if (placement != "results_cosmetic_v1") return refuse(400, "invalid_request");
  if (!was_played(desk.records.find("match", match_id), request.player_id)) return refuse(404, "not_found");
  const std::string offer = request.player_id + "|" + match_id + "|" + placement;
  if (const Json before = desk.records.find("offer", offer); !before.is_null())
    return show_intent(desk.records.find("intent", before["intent_id"].get<std::string>())["intent"]);
  const std::string id = make_uuid();
  const Json intent{{"intent_id", id},
                    {"state", "Reserved"},
                    {"offer_expires_at", utc_text(desk.now_s() + OFFER_SECONDS)},
                    {"custom_data", id},
                    {"placement", placement}};
  desk.records.save("intent", id, {{"player_id", request.player_id}, {"intent", intent}});
  desk.records.save("offer", offer, {{"intent_id", id}});
  return show_intent(intent);
}

Reply show_reward(Desk& desk, const Request& request) {
  const Json record = desk.records.find("intent", request.ids[0]);
  if (record.is_null() || record["player_id"] != request.player_id) return refuse(404, "not_found");
  return show_intent(record["intent"]);
}

// The ad network tells that an advertisement was watched. Nobody else may grant anything.
Reply take_watched_ad(Desk& desk, const Request& request) {
  const auto given = [&](const char* name) {
    const auto found = request.query.find(name);
    return found == request.query.end() ? std::string() : found->second;
  };
  const std::string id = given("custom_data"), &key = desk.options.ad_network_key;
  if (key.empty() || given("signature") != signature_hex(key, id)) return refuse(403, "forbidden");
  Json record = desk.records.find("intent", id);
  if (record.is_null()) return refuse(404, "not_found");
  if (record["intent"]["state"] == "Granted") return {};
  Json player = find_player(desk, record["player_id"].get<std::string>());
  if (player.is_null()) return refuse(404, "not_found");
  record["intent"]["state"] = "Granted";
  desk.records.save("intent", id, record);
  add(player["profile"], "cosmetic_credits", REWARD_CREDITS);
  if (!desk.options.demo) add(player["profile"], "cash", REWARD_CASH);
  save_player(desk, player);
  return {};
}

// Measurement is allowed only to players who agree, and never for long: they may change their mind.
Reply show_measurement(Desk& desk, const Request& request) {
  if (!request.measured) return {200, {{"analytics_allowed", false}}};
  return {200,
          {{"analytics_allowed", true},
           {"player_key", sha256_hex(request.player_id)},
           {"play_session_id", find_player(desk, request.player_id)["play_session_id"]},
           {"policy_version", "local-1"},
           {"expires_at", utc_text(desk.now_s() + MEASURED_SECONDS)}}};
}

Reply show_experiment(Desk&, const Request& request) {
  return {200, {{"experiment_id", request.ids[0]}, {"arm", "fixed_offer"}}};
}

// Events that are known already count as accepted, or the client would keep them, or give up measuring.
Reply take_events(Desk& desk, const Request& request) {
  for (const Json& event : request.body["events"]) {
    const std::string id =
        request.player_id + "|" + event["event_name"].get<std::string>() + "|" + subject_of(event);
    if (desk.records.find("event", id).is_null()) desk.records.save("event", id, event);
  }
  return {200, {{"accepted_count", request.body["events"].size()}}};
}

}  // namespace zrv
