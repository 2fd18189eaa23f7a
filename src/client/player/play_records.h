// What the backend tells about playing together. Read from answers that the contracts have checked.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "base/names.h"
#include "sim/bots/tuning.h"
#include "sim/rules/modes.h"
#include "sim/wire/result.h"

namespace zrv {

enum class RoomState : std::uint8_t { lobby, allocating, active };
constexpr std::array<std::string_view, 3> names_of(RoomState) {
  return {"lobby", "allocating", "active"};
}

struct RoomMember {
  std::string player_id;
  Team team = Team::red;
  bool ready = false;
  bool connected = false;
  std::string equipped_cosmetic_id;  // empty: none

  bool operator==(const RoomMember&) const = default;
};

struct Room {
  std::string room_id;
  std::int64_t version = 0;
  std::string join_code;
  RoomState state = RoomState::lobby;
  std::string host_player_id;
  bool bot_fill = false;
  Difficulty bot_difficulty = Difficulty::normal;
  Mode mode = Mode::turf;
  std::string map;
  std::vector<RoomMember> members;

  bool operator==(const Room&) const = default;
};

enum class AllocationStatus : std::uint8_t { queued, allocating, ready, failed };
constexpr std::array<std::string_view, 4> names_of(AllocationStatus) {
  return {"queued", "allocating", "ready", "failed"};
}

struct Endpoint {
  std::string hostname;
  int port = 0;
  int protocol_version = 0;
  std::string content_hash;
};

// A place in the queue, and later in a match.
struct Allocation {
  std::string allocation_id;
  AllocationStatus status = AllocationStatus::queued;
  std::string match_id;  // empty until there is a match
  Mode mode = Mode::turf;
  std::string map;
  std::optional<Endpoint> endpoint;
};

// Lets its player into the match once.
struct MatchTicket {
  std::string match_id;
  std::string ticket;
};

enum class ResultState : std::uint8_t { pending, confirmed, cancelled };
constexpr std::array<std::string_view, 3> names_of(ResultState) {
  return {"pending", "confirmed", "cancelled"};
}

// How an online match ended.
struct OnlineResult {
  struct Nameplate {
    int actor_id = 0;
    std::string cosmetic_id;
  };

  std::string match_id;
  ResultState state = ResultState::pending;  // cancelled: the backend lost its server
  // Only of a confirmed one, also when players have cancelled it:
  MatchResult match;  // without statistics and map; the mode is that of the allocation
  std::vector<Nameplate> nameplates;
  std::string content_hash;
  std::string result_hash;
};

// Eight letters of a friend code, without white space; empty for everything else.
std::string normalize_room_code(std::string_view raw);

Room read_room(const Json& record);
Allocation read_allocation(const Json& record);
MatchTicket read_ticket(const Json& record);
// Of any of the three records that answer the question for a result.
OnlineResult read_result(const Json& record);

}  // namespace zrv
