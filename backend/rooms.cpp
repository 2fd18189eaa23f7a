#include "backend/rooms.h"

#include <algorithm>

#include "backend/handlers.h"
#include "backend/matches.h"
#include "backend/players.h"
#include "base/random.h"
#include "sim/rules/modes.h"

namespace zrv {

namespace {

constexpr std::string_view CODE_LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
constexpr std::size_t CODE_SIZE = 8;
constexpr std::size_t MAX_MEMBERS = 8;
constexpr int MAX_TEAM = 4;
constexpr std::int64_t SIGN_MS = 60000;  // a game that runs is heard of at least that often
constexpr std::int64_t AWAY_MS = 2 * SIGN_MS;
constexpr std::int64_t RESULTS_MS = 60000;  // for reading them while the first one back waits

std::string make_code() {
  std::array<std::uint8_t, CODE_SIZE> bytes{};
  secure_bytes(bytes);
  std::string code;
  for (const std::uint8_t byte : bytes) code += CODE_LETTERS[byte % CODE_LETTERS.size()];
  return code;
}

Json* find_member(Json& room, std::string_view player_id) {
  for (Json& member : room["members"]) {
    if (member["player_id"] == player_id) return &member;
  }
  return nullptr;
}

int count_team(const Json& room, std::string_view team, std::string_view but_not) {
  return static_cast<int>(std::ranges::count_if(room["members"], [&](const Json& member) {
    return member["team"] == team && member["player_id"] != but_not;
  }));
}

// Whoever is away finds his crew again, even if he is the only one who comes back.
void save(Desk& desk, const Json& room) {
  const std::string id = room["room_id"].get<std::string>();
  if (room["members"].empty() && field(room, "away").empty()) {
    desk.records.remove("room", id);
    desk.records.remove("room_code", room["join_code"].get<std::string>());
  } else {
    desk.records.save("room", id, room);
  }
}

void change(Desk& desk, Json& room) {
  add(room, "version", 1);
  save(desk, room);
}

Reply show(Desk& desk, Json room) {
  for (Json& member : room["members"]) {
    const std::string id = member["player_id"].get<std::string>();
    // Whoever reads results or shops is there too, but nobody is ready who isn't on the room's page.
    member["connected"] =
        desk.is_present(member) || (member["ready"] == false && desk.has_heard_of(id, SIGN_MS));
    const Json player = find_player(desk, id);
    member["equipped_cosmetic_id"] = field(field(player, "profile"), "equipped_cosmetic_id");
  }
  return {200, room};
}

void enter(Desk& desk, Json& room, const std::string& player_id) {
  const bool red = count_team(room, "red", "") <= count_team(room, "blue", "");
  room["members"].push_back({{"player_id", player_id},
                             {"team", red ? "red" : "blue"},
                             {"ready", false},
                             {"unaware", !room["members"].empty()},
                             {"seen_ms", desk.now_ms()}});
  if (room["members"].size() == 1) room["host_player_id"] = player_id;
  if (room.contains("away")) room["away"].erase(player_id);
  change(desk, room);
}

void leave(Desk& desk, Json& room, const std::string& player_id) {
  Json& members = room["members"];
  for (std::size_t i = 0; i < members.size(); ++i) {
    if (members[i]["player_id"] == player_id) {
      members.erase(i);
      break;
    }
  }
  if (!members.empty() && room["host_player_id"] == player_id)
    room["host_player_id"] = members[0]["player_id"];
  change(desk, room);
}

// Whoever closed his game would keep the others from starting, for ever. So would somebody who went back
// before he heard that he was let in: he never asks for the room.
void drop_absent(Desk& desk, Json& room) {
  if (room["state"] != "lobby") return;
  const Json members = room["members"];
  for (const Json& member : members) {
    const std::string id = member["player_id"].get<std::string>();
    const bool came = field(member, "unaware") != true || desk.is_present(member);
    if (came && desk.has_heard_of(id, AWAY_MS)) continue;
    room["away"][id] = true;
    leave(desk, room, id);
  }
}

}  // namespace

// A player is in one room at a time.
void leave_rooms(Desk& desk, const std::string& player_id) {
  for (auto& [id, room] : desk.records.all("room")) {
    if (find_member(room, player_id)) {
      leave(desk, room, player_id);
    } else if (field(room, "away").contains(player_id)) {
      room["away"].erase(player_id);
      save(desk, room);
    }
  }
}

namespace {

Reply let_in(Desk& desk, Json& room, const std::string& player_id) {
  if (has_blocked(desk, room["host_player_id"], player_id)) return refuse(403, "forbidden");
  if (room["members"].size() >= MAX_MEMBERS) return refuse(409, "room_full");
  // A friend who was away may wait there for the end of a match.
  if (room["state"] != "lobby" && !field(room, "away").contains(player_id))
    return refuse(409, "room_playing");
  leave_rooms(desk, player_id);
  enter(desk, room, player_id);
  return show(desk, room);
}

// Null when the room doesn't exist or the player is no member. Whoever asks is there, and back if the others
// didn't wait for him.
Json open_room(Desk& desk, const Request& request) {
  Json room = desk.records.find("room", request.ids[0]);
  if (room.is_null()) return {};
  if (field(room, "away").contains(request.player_id)) let_in(desk, room, request.player_id);
  Json* member = find_member(room, request.player_id);
  if (!member) return {};
  // The room's page asks again and again. A game that starts anew asks once, and may show the last results.
  if (desk.ms_since(*member, "asked_ms") < Desk::PRESENT_MS) (*member)["unaware"] = false;
  (*member)["seen_ms"] = (*member)["asked_ms"] = desk.now_ms();
  for (Json& other : room["members"])
    if (other["seen_ms"].is_null()) other["seen_ms"] = desk.now_ms() + RESULTS_MS;
  save(desk, room);
  drop_absent(desk, room);
  return room;
}

bool may_start(Desk& desk, const Json& room) {
  const Json shown = show(desk, room).body;
  const bool all_there = std::ranges::all_of(shown["members"], [](const Json& member) {
    return member["ready"] == true && member["connected"] == true;
  });
  if (!all_there || room["bot_fill"] == true) return all_there;
  if (!ZrvModes::has_teams(ZrvModes::normalize(field(room, "mode")))) return room["members"].size() >= 2;
  return count_team(room, "red", "") > 0 && count_team(room, "blue", "") > 0;
}

}  // namespace

void set_room_state(Desk& desk, const Json& match, std::string_view state) {
  Json room = desk.records.find("room", match["room_id"].get<std::string>());
  if (room.is_null()) return;
  room["state"] = state;
  if (state == "lobby") {
    for (Json& member : room["members"]) {
      const std::string id = member["player_id"].get<std::string>();
      member["ready"] = false;
      desk.heard_ms[id] = desk.now_ms();
      // Anybody may go elsewhere now, and nobody waits for him unless he shows up. Who played to the end has
      // results to read first.
      member["unaware"] = true;
      member["asked_ms"] = nullptr;
      member["seen_ms"] = find_seat(match, id).is_null() ? Json(desk.now_ms()) : Json();
    }
  }
  change(desk, room);
}

Reply create_room(Desk& desk, const Request& request) {
  leave_rooms(desk, request.player_id);
  Json room{{"room_id", make_uuid()},
            {"version", 0},
            {"join_code", make_code()},
            {"state", "lobby"},
            {"host_player_id", request.player_id},
            {"bot_fill", request.body["bot_fill"]},
            {"bot_difficulty", field(request.body, "bot_difficulty")},
            {"mode", field(request.body, "mode")},
            {"map", field(request.body, "map")},
            {"members", Json::array()}};
  desk.records.save("room_code", room["join_code"].get<std::string>(), {{"room_id", room["room_id"]}});
  enter(desk, room, request.player_id);
  return show(desk, room);
}

Reply join_room(Desk& desk, const Request& request) {
  const Json found = desk.records.find("room_code", request.body["join_code"].get<std::string>());
  if (found.is_null()) return refuse(404, "invalid_code");
  Json room = desk.records.find("room", found["room_id"].get<std::string>());
  if (find_member(room, request.player_id)) return show(desk, room);
  return let_in(desk, room, request.player_id);
}

Reply show_room(Desk& desk, const Request& request) {
  const Json room = open_room(desk, request);
  return room.is_null() ? refuse(404, "not_found") : show(desk, room);
}

Reply set_ready(Desk& desk, const Request& request) {
  Json room = open_room(desk, request);
  if (room.is_null()) return refuse(404, "not_found");
  const std::string team = request.body["team"].get<std::string>();
  if (room["version"] != request.body["expected_version"] || room["state"] != "lobby" ||
      count_team(room, team, request.player_id) >= MAX_TEAM) {
    return refuse(409, "conflict");
  }
  Json& member = *find_member(room, request.player_id);
  member["team"] = team;
  member["ready"] = request.body["ready"];
  change(desk, room);
  return show(desk, room);
}

Reply change_room(Desk& desk, const Request& request) {
  Json room = open_room(desk, request);
  if (room.is_null()) return refuse(404, "not_found");
  if (room["host_player_id"] != request.player_id) return refuse(403, "forbidden");
  if (room["version"] != request.body["expected_version"] || room["state"] != "lobby")
    return refuse(409, "conflict");
  room["bot_fill"] = request.body["bot_fill"];
  if (request.body.contains("bot_difficulty")) room["bot_difficulty"] = request.body["bot_difficulty"];
  change(desk, room);
  return show(desk, room);
}

// The answer shows the room as it was before: after the last member has left there is none.
Reply leave_room(Desk& desk, const Request& request) {
  Json room = open_room(desk, request);
  if (room.is_null()) return refuse(404, "not_found");
  if (room["version"] != request.body["expected_version"]) return refuse(409, "conflict");
  const Reply before = show(desk, room);
  leave(desk, room, request.player_id);
  return room["members"].empty() ? before : show(desk, room);
}

Reply start_room(Desk& desk, const Request& request) {
  Json room = open_room(desk, request);
  if (room.is_null()) return refuse(404, "not_found");
  if (room["host_player_id"] != request.player_id) return refuse(403, "forbidden");
  if (room["version"] != request.body["expected_version"] || room["state"] != "lobby" ||
      !may_start(desk, room)) {
    return refuse(409, "conflict");
  }
  MatchPlan plan{.terms = {{"mode", room["mode"]},
                           {"map", room["map"]},
                           {"bot_fill", room["bot_fill"]},
                           {"bot_difficulty", room["bot_difficulty"]}},
                 .room_id = request.ids[0]};
  for (const Json& member : room["members"]) {
    plan.seats.push_back({member["player_id"].get<std::string>(), member["team"].get<std::string>()});
  }
  const std::string match_id = plan_match(desk, plan);
  Json allocations = Json::object();
  for (const MatchPlan::Seat& seat : plan.seats) {
    allocations[seat.player_id] =
        make_allocation(desk, seat.player_id, plan.terms, match_id)["allocation_id"];
  }
  room["allocations"] = allocations;
  room["state"] = "allocating";
  change(desk, room);
  advance_matches(desk);
  return show_room_allocation(desk, request);
}

Reply show_room_allocation(Desk& desk, const Request& request) {
  const Json room = open_room(desk, request);
  if (room.is_null()) return refuse(404, "not_found");
  const auto id = read_text(field(field(room, "allocations"), request.player_id));
  const Json allocation = id ? desk.records.find("allocation", *id) : Json();
  if (field(room, "state") == "lobby" || allocation.is_null()) return refuse(404, "not_found");
  const Json shown = show_allocation(desk, allocation);
  // Whoever has left the match stays in the room until the others are back.
  return shown["status"] == "failed" ? refuse(404, "not_found") : Reply{200, shown};
}

}  // namespace zrv
