// Crew rooms: friends who meet by a code.
#include "base/text.h"
#include "base/utf8.h"
#include "client/player/calls.h"
#include "client/road/app_coordinator.h"
#include "net/api_client.h"
#include "sim/content.h"
#include "sim/wire/contracts.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_DRAFT = 64;

}  // namespace

std::string ZrvAppCoordinator::normalize_room_code(std::string_view raw) {
  return raw.size() > MAX_DRAFT ? "" : zrv::normalize_room_code(raw);
}

bool ZrvAppCoordinator::modes_supported() const {
  return contracts_.has_field("QueueRequest", "mode");
}

// What the record has no field for is not sent.
Json ZrvAppCoordinator::with_mode(std::string_view record, Json body) const {
  const Json terms{{"mode", text(queue_mode)},
                   {"map", content_.maps.normalize_map(queue_map)},
                   {"bot_difficulty", text(bot_difficulty)}};
  for (const auto& [key, value] : terms.items()) {
    if (contracts_.has_field(record, key)) body[key] = value;
  }
  return body;
}

Task<bool> ZrvAppCoordinator::enter_room(const BackendCall& call, Json body) {
  const ApiResponse response = co_await request(call, std::move(body));
  if (response.ok) {
    room = read_room(response.body);
    show(OnlineScreen::Room);
  }
  co_return response.ok;
}

Task<bool> ZrvAppCoordinator::create_room(bool bot_fill) {
  return enter_room(calls::create_room, with_mode("CreateRoomRequest", {{"bot_fill", bot_fill}}));
}

Task<bool> ZrvAppCoordinator::join_room(std::string code) {
  join_code_draft = first_characters(code, MAX_DRAFT);  // the player sees it again
  const std::string normalized = normalize_room_code(code);
  if (normalized.empty()) {
    error_code = "invalid_code";
    changed.emit();
    co_return false;
  }
  Task<bool> entering = enter_room(calls::join_room, {{"join_code", normalized}});
  const bool entered = co_await std::move(entering);
  if (entered) join_code_draft.clear();
  co_return entered;
}

bool ZrvAppCoordinator::take_room(const Json& answer) {
  Room next = read_room(answer);
  if (!room || next.room_id != room->room_id || next.version < room->version) return false;
  if (next != *room) {
    room = std::move(next);
    changed.emit();
  }
  return true;
}

Task<bool> ZrvAppCoordinator::refresh_room() {
  if (!room) co_return false;
  const std::string id = room->room_id;
  const ApiResponse response = co_await read(calls::room, id);
  if (response.ok) co_return take_room(response.body);
  if (place().room_id != id) {
    error_code.clear();  // he has left it meanwhile
  } else if (gone(response) || response.status == 401) {
    room.reset();
    begin_recovery("room_unavailable");
  }
  co_return false;
}

Task<bool> ZrvAppCoordinator::change_room(const BackendCall& call, Json body) {
  body["expected_version"] = room->version;
  const ApiResponse response = co_await request(call, std::move(body), room->room_id);
  if (response.status == 409) co_await refresh_room();
  if (!response.ok || field(response.body, "room_id") != place().room_id) co_return false;
  take_room(response.body);
  co_return true;
}

Task<bool> ZrvAppCoordinator::ready(Team team, bool value) {
  if (!room || team == Team::none) co_return false;
  Task<bool> changing = change_room(calls::ready, {{"ready", value}, {"team", text(team)}});
  co_return co_await std::move(changing);
}

Task<bool> ZrvAppCoordinator::set_bot_fill(bool enabled) {
  if (!may_change_room()) co_return false;
  Task<bool> changing = change_room(calls::room_settings, {{"bot_fill", enabled}});
  co_return co_await std::move(changing);
}

Task<bool> ZrvAppCoordinator::set_room_bot_difficulty(Difficulty value) {
  if (!may_change_room() || !contracts_.has_field("RoomSettingsRequest", "bot_difficulty")) co_return false;
  Json body{{"bot_fill", room->bot_fill}, {"bot_difficulty", text(value)}};
  Task<bool> changing = change_room(calls::room_settings, std::move(body));
  co_return co_await std::move(changing);
}

Task<bool> ZrvAppCoordinator::leave_room() {
  if (room) {
    Json body{{"expected_version", room->version}};
    const ApiResponse response = co_await request(calls::leave, std::move(body), room->room_id);
    if (response.status == 409) co_await refresh_room();
    if (!response.ok && !gone(response)) co_return false;
    room.reset();
    error_code.clear();
  }
  show(OnlineScreen::Home);
  co_return true;
}

Task<bool> ZrvAppCoordinator::start_room() {
  if (!is_host()) co_return false;
  Json body{{"expected_version", room->version}};
  const ApiResponse response = co_await request(calls::start, std::move(body), room->room_id);
  if (response.status == 409) co_await refresh_room();
  if (!response.ok) co_return false;
  allocation = read_allocation(response.body);
  show(OnlineScreen::Queue);
  co_return true;
}

Task<bool> ZrvAppCoordinator::room_allocation() {
  if (!room) co_return false;
  const std::string id = room->room_id;
  const ApiResponse response = co_await read(calls::room_allocation, id);
  if (response.status == 404) error_code.clear();  // not yet, or he has left the room meanwhile
  if (!response.ok || place().room_id != id) co_return false;
  allocation = read_allocation(response.body);
  show(OnlineScreen::Queue);
  co_return true;
}

}  // namespace zrv
