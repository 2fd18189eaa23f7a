// The way of a match: wanted by a search or a room, given to a server, finished or lost.
//
//   waiting   players are chosen, no server is free yet
//   assigned  a server has it
//   finished  its result has arrived
//   cancelled nobody will play it any more
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "backend/desk.h"

namespace zrv {

struct MatchPlan {
  struct Seat {
    std::string player_id;
    std::string team;
    std::string allocation_id;  // of a search; empty for a room's
  };
  Json terms;           // mode, map, bot_fill, bot_difficulty
  std::string room_id;  // empty for a search
  std::vector<Seat> seats;
};

// Makes the match and answers its id.
std::string plan_match(Desk& desk, const MatchPlan& plan);

// Brings all matches up to date: searches that have waited enough, free servers, servers that are gone.
void advance_matches(Desk& desk);

// Still to be played or being played.
bool is_open(const Json& match);

// `state` is "finished" or "cancelled". The room that waited for it opens again.
void end_match(Desk& desk, Json match, std::string_view state);
void save_match(Desk& desk, const Json& match);

// The player's seat in the roster; null when he has none, or has left it.
Json find_seat(const Json& match, std::string_view player_id);
// Also for players who have left the match since.
bool took_part(const Json& match, std::string_view player_id);
// He won't come. A match that nobody waits for any more is cancelled.
void give_up_seat(Desk& desk, Json match, std::string_view player_id);

// One player's way into a match.
Json make_allocation(Desk& desk, const std::string& player_id, const Json& terms,
                     const std::string& match_id);
Json show_allocation(Desk& desk, const Json& allocation);

}  // namespace zrv
