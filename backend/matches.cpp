#include "backend/matches.h"

#include <algorithm>
#include <map>

#include "backend/players.h"
#include "backend/rooms.h"
#include "base/random.h"
#include "sim/content.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_PLAYERS = 8;
constexpr std::int64_t MAX_WAIT_MS = 30000;  // for a server

std::string text(const Json& record, std::string_view key) {
  return read_text(field(record, key)).value_or("");
}

Json make_roster(Desk& desk, const MatchPlan& plan) {
  Json roster = Json::array();
  for (const MatchPlan::Seat& seat : plan.seats) {
    const Json player = find_player(desk, seat.player_id);
    roster.push_back({{"player_id", seat.player_id},
                      {"team", seat.team},
                      {"allocation_id", seat.allocation_id},
                      {"actor_id", roster.size() + 1},
                      {"equipped_cosmetic_id", field(field(player, "profile"), "equipped_cosmetic_id")},
                      {"removed", false}});
  }
  return roster;
}

// A server that has not been heard of for the length of its lease is gone, with its match.
void retire_lost_servers(Desk& desk) {
  for (auto& [id, server] : desk.records.all("server")) {
    if (server["lost"] == true || server["expires_at"].get<std::int64_t>() > desk.now_s()) continue;
    server["lost"] = true;
    const std::string match_id = text(server, "match_id");
    server["match_id"] = nullptr;
    desk.records.save("server", id, server);
    const Json match = desk.records.find("match", match_id);
    if (field(match, "state") == "assigned") end_match(desk, match, "cancelled");
  }
}

// Players who want the same play together, as soon as they are eight or the first has waited long enough.
// Everybody would wait for one who has vanished, so a search that nobody asks for is out of the queue.
void form_quick_matches(Desk& desk) {
  std::map<std::string, std::vector<Json>> groups;
  for (const auto& [player_id, queued] : desk.records.all("queued")) {
    const Json allocation = desk.records.find("allocation", text(queued, "allocation_id"));
    if (allocation.is_null() || !desk.is_present(allocation, Desk::SEARCHING_MS)) {
      desk.records.remove("queued", player_id);
      continue;
    }
    std::vector<Json>& group = groups[to_text(allocation["terms"])];
    if (group.size() < MAX_PLAYERS) group.push_back(allocation);
  }
  for (const auto& [terms, group] : groups) {
    const std::int64_t waited = desk.now_ms() - group.front()["since_ms"].get<std::int64_t>();
    if (group.size() < MAX_PLAYERS && waited < desk.options.search_ms) continue;
    MatchPlan plan{.terms = group.front()["terms"]};
    for (const Json& allocation : group) {
      plan.seats.push_back({text(allocation, "player_id"), plan.seats.size() % 2 == 0 ? "red" : "blue",
                            text(allocation, "allocation_id")});
    }
    const std::string match_id = plan_match(desk, plan);
    for (Json allocation : group) {
      allocation["match_id"] = match_id;
      desk.records.save("allocation", text(allocation, "allocation_id"), allocation);
      desk.records.remove("queued", text(allocation, "player_id"));
    }
  }
}

// The same for a match that had to wait for its server: who has vanished meanwhile may search on without it.
// False when nobody is left.
bool gather(Desk& desk, Json& match) {
  Json present = Json::array();
  for (const Json& seat : match["roster"]) {
    const std::string id = text(seat, "allocation_id");
    Json allocation = desk.records.find("allocation", id);
    if (allocation.is_null() || allocation["left"] == true ||
        desk.is_present(allocation, Desk::SEARCHING_MS)) {
      present.push_back(seat);
      continue;
    }
    allocation["match_id"] = nullptr;
    desk.records.save("allocation", id, allocation);
  }
  match["roster"] = present;
  return std::ranges::any_of(present, [](const Json& seat) { return seat["removed"] == false; });
}

// The server has its assignment before any player hears of the server.
void place_matches(Desk& desk) {
  const auto waiting = desk.records.all("waiting_match");
  if (waiting.empty()) return;
  auto servers = desk.records.all("server");
  for (const auto& [match_id, marker] : waiting) {
    const auto free = std::ranges::find_if(servers, [&](const auto& entry) {
      const Json& server = entry.second;
      return server["lost"] == false && server["match_id"].is_null() &&
             field(field(server, "endpoint"), "content_hash") == desk.content_hash;
    });
    Json match = desk.records.find("match", match_id);
    if (free == servers.end()) {
      if (desk.ms_since(match, "planned_ms") >= MAX_WAIT_MS) end_match(desk, match, "cancelled");
      continue;
    }
    if (!gather(desk, match)) {
      end_match(desk, match, "cancelled");
      continue;
    }
    auto& [server_id, server] = *free;
    server["match_id"] = match_id;
    server["taken"] = false;
    desk.records.save("server", server_id, server);
    match["state"] = "assigned";
    match["lease_id"] = server["lease_id"];
    match["endpoint"] = server["endpoint"];
    save_match(desk, match);
    set_room_state(desk, match, "active");
  }
}

// Whether the player has left the match by himself, or because his connection was away too long.
bool has_left(const Json& allocation, const Json& match) {
  return allocation["left"] == true ||
         (is_open(match) && find_seat(match, text(allocation, "player_id")).is_null());
}

std::string status(const Json& allocation, const Json& match) {
  if (has_left(allocation, match) || field(match, "state") == "cancelled") return "failed";
  if (match.is_null()) return "queued";
  return match["state"] == "waiting" ? "allocating" : "ready";
}

}  // namespace

std::string plan_match(Desk& desk, const MatchPlan& plan) {
  Json match{{"match_id", make_uuid()},
             {"state", "waiting"},
             {"room_id", plan.room_id},
             {"planned_ms", desk.now_ms()}};
  match["terms"] = plan.terms;
  // Clients ask for the default map whatever they like. Each match takes the next one then, so that players
  // see them all.
  const std::vector<std::string>& maps = desk.content.maps.ids();
  if (text(match["terms"], "map") == ZrvMaps::DEFAULT)
    match["terms"]["map"] = maps[desk.matches++ % maps.size()];
  match["roster"] = make_roster(desk, plan);
  save_match(desk, match);
  return text(match, "match_id");
}

void save_match(Desk& desk, const Json& match) {
  const std::string id = text(match, "match_id");
  desk.records.save("match", id, match);
  if (match["state"] == "waiting") {
    desk.records.save("waiting_match", id, Json::object());
  } else {
    desk.records.remove("waiting_match", id);
  }
}

void advance_matches(Desk& desk) {
  retire_lost_servers(desk);
  form_quick_matches(desk);
  place_matches(desk);
}

bool is_open(const Json& match) {
  return field(match, "state") == "waiting" || field(match, "state") == "assigned";
}

void end_match(Desk& desk, Json match, std::string_view state) {
  // The result of a match that was given up comes late: its room may play the next one by then.
  const bool waits = is_open(match);
  match["state"] = state;
  save_match(desk, match);
  if (waits) set_room_state(desk, match, "lobby");
}

bool took_part(const Json& match, std::string_view player_id) {
  const Json& roster = field(match, "roster");
  return std::ranges::any_of(roster, [&](const Json& seat) { return seat["player_id"] == player_id; });
}

Json find_seat(const Json& match, std::string_view player_id) {
  for (const Json& seat : field(match, "roster")) {
    if (seat["player_id"] == player_id && seat["removed"] == false) return seat;
  }
  return {};
}

void give_up_seat(Desk& desk, Json match, std::string_view player_id) {
  bool anybody = false;
  for (Json& seat : match["roster"]) {
    if (seat["player_id"] == player_id) seat["removed"] = true;
    anybody |= seat["removed"] == false;
  }
  if (!anybody && match["state"] == "waiting") return end_match(desk, match, "cancelled");
  save_match(desk, match);
}

Json make_allocation(Desk& desk, const std::string& player_id, const Json& terms,
                     const std::string& match_id) {
  const std::string id = make_uuid();
  Json allocation{{"allocation_id", id},
                  {"player_id", player_id},
                  {"since_ms", desk.now_ms()},
                  {"seen_ms", desk.now_ms()},
                  {"left", false}};
  allocation["terms"] = terms;
  allocation["match_id"] = match_id.empty() ? Json() : Json(match_id);
  desk.records.save("allocation", id, allocation);
  return allocation;
}

Json show_allocation(Desk& desk, const Json& allocation) {
  const Json match = desk.records.find("match", text(allocation, "match_id"));
  Json shown{{"allocation_id", allocation["allocation_id"]},
             {"status", status(allocation, match)},
             {"match_id", match.is_null() || match["state"] == "waiting" ? Json() : match["match_id"]},
             {"mode", field(allocation["terms"], "mode")},
             {"map", field(match.is_null() ? allocation["terms"] : match["terms"], "map")}};
  if (shown["status"] == "ready") shown["endpoint"] = match["endpoint"];
  return shown;
}

}  // namespace zrv
