// What surrounds play: presence, feedback and safety.
#include <algorithm>

#include "backend/handlers.h"
#include "backend/matches.h"
#include "base/random.h"

namespace zrv {

namespace {

constexpr std::int64_t HEARTBEAT_SECONDS = 30;

// Keeps what a player sent under a new id.
std::string keep(Desk& desk, std::string_view kind, const Request& request) {
  const std::string id = make_uuid();
  desk.records.save(
      kind, id, {{"player_id", request.player_id}, {"at", utc_text(desk.now_s())}, {"body", request.body}});
  return id;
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
  online = std::max(online, 1);  // whoever reads this is, though his first sign may still be on its way
  const std::string label = online == 1 ? "1 player online" : std::to_string(online) + " players online";
  return {200, {{"display", {{"label", label}, {"headline_metric", "online"}}}}};
}

Reply take_feedback(Desk& desk, const Request& request) {
  return {200, {{"feedback_id", keep(desk, "feedback", request)}}};
}

// Shows the latest feedback, as much as an answer holds.
Reply show_feedback(Desk& desk, const Request& request) {
  constexpr std::size_t LONGEST = 60000;
  Json items = Json::array();
  std::size_t length = 0;
  const auto all = desk.records.all("feedback");
  for (auto entry = all.rbegin(); entry != all.rend(); ++entry) {
    const auto& [id, record] = *entry;
    if (record["player_id"] != request.player_id) continue;
    const Json& body = record["body"];
    const Json item{{"feedback_id", id},           {"kind", body["kind"]},
                    {"text", body["text"]},        {"status", record.value("status", "new")},
                    {"area", field(body, "area")}, {"public_reply", field(record, "public_reply")}};
    length += to_text(item).size();
    if (length > LONGEST) break;
    items.insert(items.begin(), item);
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
