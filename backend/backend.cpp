#include "backend/backend.h"

#include "backend/matches.h"
#include "backend/orders.h"
#include "backend/routes.h"
#include "base/hash.h"
#include "base/log.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr std::string_view BEARER = "Bearer ";

std::string header(const HttpCall& call, std::string_view name) {
  const auto found = call.headers.find(name);
  return found == call.headers.end() ? "" : found->second;
}

std::string token_of(const HttpCall& call) {
  const std::string value = header(call, "authorization");
  return value.starts_with(BEARER) ? value.substr(BEARER.size()) : "";
}

// Empty when the token is unknown or too old.
std::string player_of(Desk& desk, const std::string& token) {
  const Json access = desk.records.find("access", token);
  if (access.is_null() || access["expires_at"].get<std::int64_t>() <= desk.now_s()) return "";
  return access["player_id"].get<std::string>();
}

// These answer a repeated request afresh: an old lease would end the server, an old session the player's.
// Signs of presence come twice a minute, and would fill the disk. And of whoever has deleted his account
// nothing is kept.
bool answers_afresh(const Route& route) {
  return route.method == "GET" || route.handler == register_server || route.handler == take_heartbeat ||
         route.handler == take_presence || route.handler == sign_up_guest || route.handler == delete_account;
}

}  // namespace

Backend::Backend(Records& records, const Clock& clock, const Content& content, const ZrvContracts& contracts,
                 BackendOptions given)
    : options(std::move(given)),
      contracts_(contracts),
      desk_{records, clock, options, content, contracts.build_identity_hash()} {}

HttpAnswer Backend::handle(const HttpCall& call) {
  const bool from_page = !options.page_origin.empty() && header(call, "origin") == options.page_origin;
  if (!from_page) return serve(call);
  // Browsers ask first whether the page may call at all.
  HttpAnswer answer = call.method == "OPTIONS" ? HttpAnswer{.status = 204} : serve(call);
  answer.headers.insert(answer.headers.end(),
                        {{"Access-Control-Allow-Origin", options.page_origin},
                         {"Access-Control-Allow-Methods", "GET, POST, DELETE"},
                         {"Access-Control-Allow-Headers", "Authorization, Content-Type, Idempotency-Key"},
                         {"Vary", "Origin"}});
  return answer;
}

// What could not be stored has not happened. The caller hears so, and may repeat it with the same key.
HttpAnswer Backend::serve(const HttpCall& call) {
  Reply reply = refuse(503, "unavailable");
  if (call.path.starts_with(PAYMENT_PAGES)) {
    if (!desk_.records.begin()) return {503, "Try again."};
    HttpAnswer page = payment_page(desk_, call);
    return desk_.records.commit() ? page : HttpAnswer{503, "Try again."};
  }
  if (desk_.records.begin()) {
    Reply done = answer(call);
    if (desk_.records.commit()) reply = std::move(done);
  }
  return {reply.status, to_text(reply.body)};
}

Reply Backend::answer(const HttpCall& call) {
  Request request{.raw_body = call.body,
                  .query = call.query,
                  .key = header(call, "idempotency-key"),
                  .measured = header(call, "x-zrv-optional-measurement") == "1"};
  const Route* route = find_route(call.method, call.path, request.ids);
  if (!route) return refuse(404, "not_found");
  if (route->access == Access::player) {
    request.player_id = player_of(desk_, token_of(call));
    if (request.player_id.empty()) return refuse(401, "unauthenticated");
    desk_.heard_ms[request.player_id] = desk_.now_ms();
  }
  if (route->access == Access::server && token_of(call) != options.server_token)
    return refuse(403, "forbidden");

  const bool remembers = !request.key.empty() && !answers_afresh(*route);
  const std::string memory = request.player_id + "|" + call.method + "|" + call.path + "|" + request.key;
  const std::string fingerprint = sha256_hex(call.body);
  if (remembers) {
    const Json before = desk_.records.find("answer", memory);
    if (!before.is_null() && before["request"] != fingerprint) return refuse(409, "conflict");
    if (!before.is_null()) return {before["status"].get<int>(), before["body"]};
  }

  if (route->method != "GET") {
    const auto body =
        route->request.empty() ? parse_json(call.body) : contracts_.decode(route->request, call.body, true);
    if (!body || !body->is_object()) return refuse(400, "invalid_request");
    request.body = *body;
  }
  advance_matches(desk_);
  Reply reply = route->handler(desk_, request);
  if (reply.status != 200) return reply;
  if (!route->answer.empty()) {
    const auto sound = contracts_.from_value(route->answer, reply.body);
    if (!sound) {
      log_error("No valid " + std::string(route->answer) + ": " + to_text(reply.body));
      return refuse(500, "internal");
    }
    reply.body = *sound;
  }
  if (remembers) {
    desk_.records.save("answer", memory,
                       {{"request", fingerprint}, {"status", reply.status}, {"body", reply.body}});
  }
  return reply;
}

}  // namespace zrv
