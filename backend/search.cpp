// From the wish to play to the result, as a client follows it.
#include "backend/handlers.h"
#include "backend/matches.h"
#include "backend/rooms.h"
#include "base/random.h"

namespace zrv {

namespace {

constexpr int RESULT_SECONDS = 2;

// Null when it is not the player's.
Json find_allocation(Desk& desk, const Request& request) {
  Json allocation = desk.records.find("allocation", request.ids[0]);
  return field(allocation, "player_id") == request.player_id ? allocation : Json();
}

// Empty when he is not in the queue.
std::string queued_search(Desk& desk, const std::string& player_id) {
  return read_text(field(desk.records.find("queued", player_id), "allocation_id")).value_or("");
}

void leave_search(Desk& desk, const Request& request, const std::string& id) {
  Json allocation = desk.records.find("allocation", id);
  allocation["left"] = true;
  desk.records.save("allocation", id, allocation);
  if (queued_search(desk, request.player_id) == id) desk.records.remove("queued", request.player_id);
  const Json match = desk.records.find("match", read_text(allocation["match_id"]).value_or(""));
  if (is_open(match)) give_up_seat(desk, match, request.player_id);
}

}  // namespace

// A player searches once: a match has one seat for him. His crew would wait for him, so he leaves it.
Reply queue_up(Desk& desk, const Request& request) {
  leave_rooms(desk, request.player_id);
  if (const std::string before = queued_search(desk, request.player_id); !before.empty())
    leave_search(desk, request, before);
  const Json terms{{"region", request.body["region"]},
                   {"mode", field(request.body, "mode")},
                   {"map", field(request.body, "map")},
                   {"bot_fill", true},
                   {"bot_difficulty", field(request.body, "bot_difficulty")}};
  const Json allocation = make_allocation(desk, request.player_id, terms, "");
  const std::string id = allocation["allocation_id"].get<std::string>();
  desk.records.save("queued", request.player_id, {{"allocation_id", id}});
  advance_matches(desk);
  return {200, show_allocation(desk, desk.records.find("allocation", id))};
}

Reply show_allocation(Desk& desk, const Request& request) {
  Json allocation = find_allocation(desk, request);
  if (allocation.is_null()) return refuse(404, "not_found");
  allocation["seen_ms"] = desk.now_ms();
  if (allocation["match_id"].is_null() && allocation["left"] == false) {
    // Whoever fell silent is out of the queue, and back now, unless he has begun to search anew.
    const std::string queued = queued_search(desk, request.player_id);
    if (queued.empty()) desk.records.save("queued", request.player_id, {{"allocation_id", request.ids[0]}});
    allocation["left"] = !queued.empty() && queued != request.ids[0];
  }
  desk.records.save("allocation", request.ids[0], allocation);
  return {200, show_allocation(desk, allocation)};
}

// Leaving a search that is over succeeds, too.
Reply leave_queue(Desk& desk, const Request& request) {
  if (!find_allocation(desk, request).is_null()) leave_search(desk, request, request.ids[0]);
  return {200, {{"accepted", true}}};
}

Reply admit(Desk& desk, const Request& request) {
  const Json match = desk.records.find("match", request.ids[0]);
  if (find_seat(match, request.player_id).is_null()) return refuse(403, "forbidden");
  if (match["state"] != "assigned") return refuse(409, "conflict");
  const std::string ticket = make_uuid();
  desk.records.save("ticket", ticket,
                    {{"match_id", request.ids[0]}, {"player_id", request.player_id}, {"used", false}});
  return {200, {{"match_id", request.ids[0]}, {"ticket", ticket}}};
}

Reply show_result(Desk& desk, const Request& request) {
  const Json match = desk.records.find("match", request.ids[0]);
  if (!took_part(match, request.player_id)) return refuse(404, "not_found");
  if (match["state"] == "finished") return {200, match["result"]};
  if (match["state"] == "cancelled") {
    return {410, {{"match_id", request.ids[0]}, {"state", "cancelled"}, {"reason", "server_unavailable"}}};
  }
  return {202, {{"match_id", request.ids[0]}, {"state", "pending"}, {"retry_after_seconds", RESULT_SECONDS}}};
}

}  // namespace zrv
