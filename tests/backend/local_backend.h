// The real backend in the test's own time, and the two kinds of callers that it knows.
#pragma once

#include <string>

#include "backend/backend.h"
#include "base/hash.h"
#include "base/json.h"
#include "base/random.h"
#include "base/resources.h"
#include "sim/content.h"
#include "sim/wire/contracts.h"

namespace zrv {

inline const Resources& resources() {
  static const Resources made = shipped_resources();
  return made;
}
inline const ZrvContracts& contracts() {
  static const ZrvContracts made(resources());
  return made;
}
inline const Content& content() {
  static const Content made(resources());
  return made;
}

struct Answer {
  int status = 0;
  Json body;
  const Json& operator[](const char* key) const { return field(body, key); }
};

// Somebody who talks to the backend: a player, or a dedicated server.
struct Caller {
  Backend& backend;
  std::string token;
  std::string id;

  Answer ask(const std::string& method, const std::string& path, const Json& body = Json::object(),
             const std::string& key = make_uuid()) const {
    HttpCall call{.method = method,
                  .path = path.substr(0, path.find('?')),
                  .body = method == "GET" ? "" : to_text(body)};
    if (!token.empty()) call.headers["authorization"] = "Bearer " + token;
    call.headers["idempotency-key"] = key;
    const HttpAnswer answer = backend.handle(call);
    return {answer.status, parse_json(answer.body).value()};
  }
  Answer get(const std::string& path) const { return ask("GET", path); }
  Answer post(const std::string& path, const Json& body = Json::object()) const {
    return ask("POST", path, body);
  }
};

struct LocalBackend {
  explicit LocalBackend(const std::string& file = ":memory:") : records(file) {}

  static constexpr const char* SERVER_TOKEN = "secret";
  static constexpr std::int64_t SEARCH_MS = 4000;  // until a match is made of those who are there
  static constexpr const char* AD_NETWORK_KEY = "seen";

  Caller caller(const std::string& token) { return {backend, token, ""}; }
  Caller player() {
    const Answer session = caller("").post("/v1/auth/guest", {{"installation_nonce", make_uuid()}});
    return {backend, session["access_token"], session["player_id"]};
  }

  // As if he had signed in by mail.
  void give_address(const Caller& caller) {
    Json player = records.find("player", caller.id);
    player["email"] = caller.id + "@example.com";
    records.save("player", caller.id, player);
  }
  // What its player presses on the order's page.
  int pay(const std::string& order_id, const std::string& status) {
    return backend.handle({.method = "POST", .path = "/pay/" + order_id, .body = "status=" + status}).status;
  }

  Json endpoint() const {
    return {{"hostname", "localhost"},
            {"port", 7777},
            {"protocol_version", 1},
            {"content_hash", contracts().build_identity_hash()}};
  }
  // Registers a dedicated server and answers its lease.
  std::string register_server(const std::string& id) {
    return caller(SERVER_TOKEN)
        .post("/internal/servers/register", {{"server_id", id}, {"endpoint", endpoint()}})["lease_id"];
  }
  Answer beat(const std::string& id, const std::string& lease, const std::string& state) {
    return caller(SERVER_TOKEN)
        .post("/internal/servers/" + id + "/heartbeat",
              {{"lease_id", lease}, {"state", state}, {"occupied_seats", 0}});
  }
  Json result_of(const Json& assignment) const {
    Json roster = Json::array();
    for (const Json& seat : assignment["roster"]) {
      roster.push_back({{"actor_id", seat["actor_id"]},
                        {"team", seat["team"]},
                        {"is_bot", false},
                        {"player_id", seat["player_id"]},
                        {"participation_seconds", 300},
                        {"abandoned", false},
                        {"consumables_used", {{"grenade", 1}, {"medkit", 0}, {"hollow_points", 0}}}});
    }
    return {{"match_id", assignment["match_id"]},
            {"content_hash", contracts().build_identity_hash()},
            {"reason", "score_limit"},
            {"winner", "red"},
            {"red_score", 200},
            {"blue_score", 10},
            {"duration_seconds", 300},
            {"roster", roster}};
  }
  // The server takes its match and plays it to the end.
  Answer play(const std::string& server_id) {
    const Caller server = caller(SERVER_TOKEN);
    const Answer assignment = server.get("/internal/servers/" + server_id + "/assignment");
    return server.post("/internal/matches/" + assignment["match_id"].get<std::string>() + "/results",
                       result_of(assignment.body));
  }

  // The ad network says that somebody has watched its advertisement.
  int tell_watched(const std::string& custom_data, const std::string& key = AD_NETWORK_KEY) {
    return backend
        .handle({.method = "GET",
                 .path = "/v1/callbacks/admob",
                 .query = {{"custom_data", custom_data}, {"signature", signature_hex(key, custom_data)}}})
        .status;
  }

  ManualClock clock;
  Records records;
  Backend backend{records,
                  clock,
                  content(),
                  contracts(),
                  {.server_token = SERVER_TOKEN, .search_ms = SEARCH_MS, .ad_network_key = AD_NETWORK_KEY}};
};

}  // namespace zrv
