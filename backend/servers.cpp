// The dedicated servers: their leases, matches, tickets and results.
#include "backend/handlers.h"
#include "backend/matches.h"
#include "backend/players.h"
#include "base/hash.h"
#include "base/random.h"
#include "sim/content.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr std::int64_t LEASE_SECONDS = 16;

// Renews the lease and answers with it.
Reply lease(Desk& desk, const std::string& server_id, Json server) {
  server["expires_at"] = desk.now_s() + LEASE_SECONDS;
  desk.records.save("server", server_id, server);
  return {200,
          {{"server_id", server_id},
           {"lease_id", server["lease_id"]},
           {"expires_at", utc_text(server["expires_at"])}}};
}

Json confirmed_result(const Json& submission, const Json& match, const std::string& hash) {
  Json result;
  for (const char* key :
       {"match_id", "content_hash", "reason", "winner", "red_score", "blue_score", "duration_seconds"}) {
    result[key] = submission[key];
  }
  result["roster"] = Json::array();
  result["nameplates"] = Json::array();
  for (const Json& member : submission["roster"]) {
    Json shown;
    for (const char* key :
         {"actor_id", "team", "is_bot", "participation_seconds", "abandoned", "player_id"}) {
      shown[key] = field(member, key);
    }
    result["roster"].push_back(shown);
    for (const Json& seat : match["roster"]) {
      if (member["is_bot"] == false && seat["actor_id"] == member["actor_id"] &&
          !seat["equipped_cosmetic_id"].is_null()) {
        result["nameplates"].push_back(
            {{"actor_id", member["actor_id"]}, {"cosmetic_id", seat["equipped_cosmetic_id"]}});
      }
    }
  }
  result["confirmed"] = true;
  result["result_hash"] = hash;
  if (const Json& winner = field(submission, "winner_actor_id"); !winner.is_null())
    result["winner_actor_id"] = winner;
  return result;
}

}  // namespace

// A process that asks again keeps its lease; a new one under the same name has given up the old one's match.
Reply register_server(Desk& desk, const Request& request) {
  const auto id = read_text(field(request.body, "server_id"), 1, 64);
  const Json& endpoint = field(request.body, "endpoint");
  if (!id || !endpoint.is_object()) return refuse(400, "invalid_request");
  Json server = desk.records.find("server", *id);
  if (field(server, "register_key") != request.key || server["lost"] == true) {
    const Json match = desk.records.find("match", read_text(field(server, "match_id")).value_or(""));
    if (is_open(match)) end_match(desk, match, "cancelled");
    server = {
        {"register_key", request.key}, {"lease_id", make_uuid()}, {"match_id", nullptr}, {"lost", false}};
  }
  server["endpoint"] = endpoint;
  return lease(desk, *id, server);
}

Reply take_heartbeat(Desk& desk, const Request& request) {
  Json server = desk.records.find("server", request.ids[0]);
  const Json& lease_id = field(request.body, "lease_id");
  // A server with a match of its own has never registered.
  if (server.is_null() && is_uuid(read_text(lease_id).value_or(""))) {
    server = {{"register_key", ""}, {"lease_id", lease_id}, {"match_id", nullptr}, {"lost", false}};
  }
  if (server.is_null() || server["lease_id"] != lease_id || server["lost"] == true)
    return refuse(403, "forbidden");
  if (field(request.body, "state") == "idle" && !server["match_id"].is_null()) {
    const Json match = desk.records.find("match", server["match_id"].get<std::string>());
    if (!is_open(match)) {
      server["match_id"] = nullptr;
    } else if (server["taken"] == true) {
      return refuse(409, "conflict");
    }
  }
  return lease(desk, request.ids[0], server);
}

Reply show_assignment(Desk& desk, const Request& request) {
  Json server = desk.records.find("server", request.ids[0]);
  if (server.is_null() || server["lost"] == true) return refuse(404, "not_found");
  Json assignment{{"server_id", request.ids[0]}, {"lease_id", server["lease_id"]}, {"match_id", nullptr}};
  assignment["bot_fill"] = false;
  assignment["roster"] = Json::array();
  const Json match = desk.records.find("match", read_text(server["match_id"]).value_or(""));
  if (!is_open(match)) return {200, assignment};
  assignment.update(match["terms"]);
  assignment["match_id"] = match["match_id"];
  assignment["roster"] = match["roster"];
  server["taken"] = true;
  desk.records.save("server", request.ids[0], server);
  return {200, assignment};
}

Reply consume_ticket(Desk& desk, const Request& request) {
  const std::string id = read_text(field(request.body, "ticket")).value_or("");
  Json ticket = desk.records.find("ticket", id);
  if (ticket.is_null() || ticket["used"] == true || ticket["match_id"] != field(request.body, "match_id")) {
    return refuse(403, "forbidden");
  }
  if (field(request.body, "protocol_version") != ZrvContracts::PROTOCOL ||
      field(request.body, "content_hash") != desk.content_hash) {
    return refuse(409, "version_mismatch");
  }
  const Json match = desk.records.find("match", ticket["match_id"].get<std::string>());
  const Json seat = find_seat(match, ticket["player_id"].get<std::string>());
  const Json player = find_player(desk, ticket["player_id"].get<std::string>());
  if (seat.is_null() || player.is_null() || field(match, "lease_id") != field(request.body, "lease_id")) {
    return refuse(403, "forbidden");
  }
  ticket["used"] = true;
  desk.records.save("ticket", id, ticket);
  const Json& profile = player["profile"];
  return {200,
          {{"match_id", match["match_id"]},
           {"player_id", player["player_id"]},
           {"team", seat["team"]},
           {"reserved_actor_id", seat["actor_id"]},
           {"name", profile["name"]},
           {"avatar", field(player, "avatar")},
           {"loadout", profile["loadout"]},
           {"consumables", profile["inventory"]},
           {"cosmetics", ZrvCosmetics::admission_shape(desk.content.cosmetics.from_profile(profile))},
           {"heroes", profile["heroes"]},
           {"hero_id", profile["heroes"]["selected"]}}};
}

Reply expire_seat(Desk& desk, const Request& request) {
  const Json match = desk.records.find("match", request.ids[0]);
  if (is_open(match)) give_up_seat(desk, match, read_text(field(request.body, "player_id")).value_or(""));
  return {};
}

// The hash is that of the text as it came. A result still counts when its match was given up, and when this
// backend has never heard of it: the server lets nobody in before it is confirmed.
Reply take_result(Desk& desk, const Request& request) {
  if (request.body["match_id"] != request.ids[0]) return refuse(400, "invalid_request");
  const std::string hash = sha256_hex(request.raw_body);
  Json match = desk.records.find("match", request.ids[0]);
  if (match.is_null())
    match = {{"match_id", request.ids[0]}, {"state", "cancelled"}, {"roster", Json::array()}};
  if (match["state"] == "finished") {
    return match["result"]["result_hash"] == hash ? Reply{200, {{"result_hash", hash}}}
                                                  : refuse(409, "conflict");
  }
  match["result"] = confirmed_result(request.body, match, hash);
  end_match(desk, match, "finished");
  book_result(desk, request.body);
  return {200, {{"result_hash", hash}}};
}

}  // namespace zrv
