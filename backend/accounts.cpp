// Who plays: sessions, mail addresses, names, and the end of an account.
#include <algorithm>
#include <cctype>

#include "backend/handlers.h"
#include "backend/players.h"
#include "backend/rooms.h"
#include "base/log.h"
#include "base/random.h"
#include "base/text.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr std::size_t MIN_NAME = 3;
constexpr std::size_t MAX_NAME = 16;
constexpr std::int64_t CODE_SECONDS = 10 * 60;
constexpr std::int64_t CODE_TRIES = 5;
constexpr std::int64_t CODES_AN_HOUR = 5;  // to one address
constexpr std::int64_t JUST_USED_SECONDS = 60;

// A new pair of tokens. Each refresh token buys one session only. `last`: the one that bought this.
Json open_session(Desk& desk, const Json& player, const std::string& last = "") {
  const std::string access = make_uuid();
  const std::string refresh = make_uuid();
  const Json& id = player["player_id"];
  desk.records.save("access", access,
                    {{"player_id", id}, {"expires_at", desk.now_s() + desk.options.access_seconds}});
  desk.records.save("refresh", refresh, {{"player_id", id}, {"last", last}});
  return {{"player_id", id},
          {"access_token", access},
          {"refresh_token", refresh},
          {"play_session_id", player["play_session_id"]}};
}

// `used`: also for a token that has bought a session a moment ago.
Json player_of_refresh_token(Desk& desk, const Json& token, bool used = false) {
  const Json found = desk.records.find("refresh", read_text(token).value_or(""));
  const auto used_s = read_whole(field(found, "used_s"), 0, INT64_MAX);
  const bool counts = !used_s || (used && desk.now_s() < *used_s + JUST_USED_SECONDS);
  if (found.is_null() || !counts) return {};
  return find_player(desk, found["player_id"].get<std::string>());
}

// New codes bring new tries, and nobody wants his mailbox filled.
bool may_send_code(Desk& desk, const std::string& email) {
  constexpr std::int64_t HOUR = 60 * 60;
  Json sent = desk.records.find("sent_codes", email);
  if (sent.is_null() || sent["until"].get<std::int64_t>() <= desk.now_s())
    sent = {{"until", desk.now_s() + HOUR}, {"codes", 0}};
  if (sent["codes"] == CODES_AN_HOUR) return false;
  add(sent, "codes", 1);
  desk.records.save("sent_codes", email, sent);
  return true;
}

// Each attempt counts, or the code could be guessed.
bool use_code(Desk& desk, const std::string& email, const Json& code) {
  Json sent = desk.records.find("email_code", email);
  if (sent.is_null()) return false;
  add(sent, "tries", 1);
  const bool right = sent["code"] == code && sent["expires_at"].get<std::int64_t>() > desk.now_s();
  if (right || sent["tries"] == CODE_TRIES) {
    desk.records.remove("email_code", email);
  } else {
    desk.records.save("email_code", email, sent);
  }
  return right;
}

bool acceptable_name(const std::string& name) {
  return name.size() >= MIN_NAME && name.size() <= MAX_NAME &&
         std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
}

// Matches keep his number, which stands for nobody then.
void forget(Desk& desk, const std::string& player_id) {
  for (const char* kind : {"access", "refresh", "guest", "allocation", "ticket", "feedback", "report",
                           "block", "order", "intent"}) {
    for (const auto& [id, record] : desk.records.all(kind)) {
      if (record["player_id"] == player_id) desk.records.remove(kind, id);
    }
  }
  for (const char* kind : {"answer", "offer", "event"}) {
    for (const auto& [id, record] : desk.records.all(kind)) {
      const bool signed_him_in = field(field(record, "body"), "player_id") == player_id;
      if (id.starts_with(player_id) || signed_him_in) desk.records.remove(kind, id);
    }
  }
  for (const char* kind : {"queued", "presence", "deletion", "player"}) desk.records.remove(kind, player_id);
}

}  // namespace

Reply show_config(Desk& desk, const Request&) {
  return {200,
          {{"schema_version", 1},
           {"maintenance", desk.options.maintenance},
           {"minimum_protocol", ZrvContracts::PROTOCOL},
           {"maximum_protocol", ZrvContracts::PROTOCOL},
           {"disabled_features", Json::array()},
           {"allowed_placements", Json::array({"results_cosmetic_v1"})},
           {"content_hash", desk.content_hash}}};
}

Reply show_policy(Desk& desk, const Request&) {
  const bool demo = desk.options.demo;
  return {200, {{"edition", demo ? "demo" : "full"}, {"earned_only", demo}, {"ranked", !demo}}};
}

// The nonce stands for the installation: a repeated request gets the account that the first one made.
Reply sign_up_guest(Desk& desk, const Request& request) {
  const std::string guest = request.body["installation_nonce"].get<std::string>() + "|" + request.key;
  const Json known = desk.records.find("guest", guest);
  Json player = known.is_null() ? Json() : find_player(desk, known["player_id"].get<std::string>());
  if (player.is_null()) {
    player = make_player(desk);
    save_player(desk, player);
    desk.records.save("guest", guest, {{"player_id", player["player_id"]}});
  }
  return {200, open_session(desk, player)};
}

Reply refresh_session(Desk& desk, const Request& request) {
  const Json& token = request.body["refresh_token"];
  const Json player = player_of_refresh_token(desk, token);
  if (player.is_null()) return refuse(401, "unauthenticated");
  const std::string id = token.get<std::string>();
  Json record = desk.records.find("refresh", id);
  desk.records.remove("refresh", read_text(field(record, "last")).value_or(""));
  record["used_s"] = desk.now_s();
  desk.records.save("refresh", id, record);
  return {200, open_session(desk, player, id)};
}

// Nothing is mailed: the code appears on standard output.
Reply start_email(Desk& desk, const Request& request) {
  const std::string email = lower_case(request.body["email"].get<std::string>());
  if (email.find('@') == std::string::npos) return refuse(400, "invalid_email");
  if (!may_send_code(desk, email)) return refuse(403, "too_many_codes");
  const std::string code = std::to_string(100000 + std::hash<std::string>()(make_uuid()) % 900000);
  desk.records.save("email_code", email, {{"code", code}, {"expires_at", desk.now_s() + CODE_SECONDS}});
  print_diagnostic({{"email", email}, {"code", code}});
  return {};
}

// A guest who proves a new address keeps his progress; with a known one he brings it to its account.
Reply verify_email(Desk& desk, const Request& request) {
  const std::string email = lower_case(request.body["email"].get<std::string>());
  if (!use_code(desk, email, request.body["code"])) return refuse(400, "invalid_code");
  const Json known = desk.records.find("email", email);
  // Another window of his may refresh while he signs in.
  Json guest = player_of_refresh_token(desk, field(request.body, "guest_refresh_token"), true);
  if (guest.contains("email")) guest = Json();  // somebody else's account, not a guest
  Json player = known.is_null() ? guest : find_player(desk, known["player_id"].get<std::string>());
  if (player.is_null()) player = make_player(desk);
  if (!known.is_null() && !guest.is_null()) {
    leave_rooms(desk, guest["player_id"].get<std::string>());  // where his friends would wait for him
    take_along(desk, player, std::move(guest));
  }
  player["email"] = email;
  if (email == desk.options.superadmin) player["profile"]["superadmin"] = true;
  save_player(desk, player);
  desk.records.save("email", email, {{"player_id", player["player_id"]}});
  return {200, open_session(desk, player)};
}

Reply claim_name(Desk& desk, const Request& request) {
  const std::string name = request.body["name"].get<std::string>();
  if (!acceptable_name(name)) return refuse(400, "name_rejected");
  const Json owner = desk.records.find("name", lower_case(name));
  if (!owner.is_null() && owner["player_id"] != request.player_id) return refuse(409, "name_taken");
  Json player = find_player(desk, request.player_id);
  if (const auto before = read_text(player["profile"]["name"]))
    desk.records.remove("name", lower_case(*before));
  player["profile"]["name"] = name;
  save_player(desk, player);
  desk.records.save("name", lower_case(name), {{"player_id", request.player_id}});
  return {200, {{"name", name}}};
}

Reply confirm_deletion(Desk& desk, const Request& request) {
  const Json player = player_of_refresh_token(desk, request.body["refresh_token"]);
  if (request.body["confirm"] != true || field(player, "player_id") != request.player_id) {
    return refuse(403, "forbidden");
  }
  const std::string token = make_uuid();
  desk.records.save("deletion", request.player_id, {{"token", token}});
  return {200, {{"confirmation_token", token}}};
}

Reply delete_account(Desk& desk, const Request& request) {
  const Json asked = desk.records.find("deletion", request.player_id);
  if (request.body["confirm"] != true || asked.is_null() ||
      asked["token"] != request.body["confirmation_token"]) {
    return refuse(403, "forbidden");
  }
  const Json player = find_player(desk, request.player_id);
  if (const auto name = read_text(player["profile"]["name"])) desk.records.remove("name", lower_case(*name));
  if (const auto email = read_text(field(player, "email")))
    for (const char* kind : {"email", "email_code", "sent_codes"}) desk.records.remove(kind, *email);
  leave_rooms(desk, request.player_id);
  forget(desk, request.player_id);
  return {200, {{"job_id", make_uuid()}}};
}

}  // namespace zrv
