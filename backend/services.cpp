// What surrounds play: presence, rewards, measurement, feedback and safety.
#include "backend/handlers.h"
#include "backend/matches.h"
#include "backend/players.h"
#include "base/hash.h"
#include "base/random.h"

namespace zrv {

namespace {

constexpr std::int64_t HEARTBEAT_SECONDS = 30;
constexpr std::int64_t OFFER_SECONDS = 15 * 60;
constexpr std::int64_t REWARD_CREDITS = 100;
constexpr std::int64_t MEASURED_SECONDS = 30;

// Keeps what a player sent under a new id.
std::string keep(Desk& desk, std::string_view kind, const Request& request) {
  const std::string id = make_uuid();
  desk.records.save(
      kind, id, {{"player_id", request.player_id}, {"at", utc_text(desk.now_s())}, {"body", request.body}});
  return id;
}

Reply show_intent(const Json& intent) {
  Json shown = intent;
  shown["reward_amount"] = REWARD_CREDITS;
  shown["reward_type"] = "cosmetic_credits";
  return {200, shown};
}

}  // namespace

Reply take_presence(Desk& desk, const Request& request) {
  desk.records.save(
      "presence", request.player_id,
      {{"state", field(request.body, "state")}, {"until", desk.now_s() + 2 * HEARTBEAT_SECONDS}});
  return {200, {{"next_heartbeat_s", HEARTBEAT_SECONDS}}};
}

Reply leave_presence(Desk& desk, const Request& request) {
  desk.records.remove("presence", request.player_id);
  return {};
}

Reply show_statistics(Desk& desk, const Request&) {
  int online = 0;
  for (const auto& [id, presence] : desk.records.all("presence")) {
    if (presence["until"].get<std::int64_t>() > desk.now_s()) ++online;
  }
  const std::string label = online == 1 ? "1 player online" : std::to_string(online) + " players online";
  return {200, {{"display", {{"label", label}, {"headline_metric", "online"}}}}};
}

Reply reserve_reward(Desk& desk, const Request& request) {
  const std::string id = make_uuid();
  const Json intent{{"intent_id", id},
                    {"state", "Reserved"},
                    {"offer_expires_at", utc_text(desk.now_s() + OFFER_SECONDS)},
                    {"custom_data", id},
                    {"placement", request.body["placement"]}};
  desk.records.save("intent", id, {{"player_id", request.player_id}, {"intent", intent}});
  return show_intent(intent);
}

// No advertiser confirms anything here, so the first look after the advertisement grants the reward.
Reply show_reward(Desk& desk, const Request& request) {
  Json record = desk.records.find("intent", request.ids[0]);
  if (record.is_null() || record["player_id"] != request.player_id) return refuse(404, "not_found");
  Json& intent = record["intent"];
  if (intent["state"] == "Reserved") {
    intent["state"] = "Granted";
    desk.records.save("intent", request.ids[0], record);
    Json player = find_player(desk, request.player_id);
    add(player["profile"], "cosmetic_credits", REWARD_CREDITS);
    save_player(desk, player);
  }
  return show_intent(intent);
}

// Only for players who agree, and never for long: they may change their mind.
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

Reply take_events(Desk& desk, const Request& request) {
  keep(desk, "events", request);
  return {200, {{"accepted_count", request.body["events"].size()}}};
}

Reply take_feedback(Desk& desk, const Request& request) {
  return {200, {{"feedback_id", keep(desk, "feedback", request)}}};
}

Reply show_feedback(Desk& desk, const Request& request) {
  Json items = Json::array();
  for (const auto& [id, record] : desk.records.all("feedback")) {
    if (record["player_id"] != request.player_id) continue;
    const Json& body = record["body"];
    items.push_back({{"feedback_id", id},
                     {"kind", body["kind"]},
                     {"text", body["text"]},
                     {"status", record.value("status", "new")},
                     {"area", field(body, "area")},
                     {"public_reply", field(record, "public_reply")}});
  }
  return {200, {{"items", items}}};
}

// The team's answer, by whoever holds the server's token.
Reply answer_feedback(Desk& desk, const Request& request) {
  Json record = desk.records.find("feedback", request.ids[0]);
  if (record.is_null()) return refuse(404, "not_found");
  for (const char* key : {"status", "public_reply"})
    if (const auto text = read_text(field(request.body, key))) record[key] = *text;
  desk.records.save("feedback", request.ids[0], record);
  return {};
}

// Only about somebody with whom the player has played.
Reply take_report(Desk& desk, const Request& request) {
  const Json match = desk.records.find("match", request.body["match_id"].get<std::string>());
  const std::string target = request.body["target_player_id"].get<std::string>();
  if (!took_part(match, request.player_id) || !took_part(match, target)) return refuse(403, "forbidden");
  return {200, {{"report_id", keep(desk, "report", request)}}};
}

Reply block_player(Desk& desk, const Request& request) {
  keep(desk, "block", request);
  return {200, {{"accepted", true}}};
}

}  // namespace zrv
