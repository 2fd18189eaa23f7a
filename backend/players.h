// A player's record: who he is, and the profile that his client sees.
#pragma once

#include "backend/desk.h"

namespace zrv {

// Null when there is none.
Json find_player(Desk& desk, std::string_view player_id);
void save_player(Desk& desk, const Json& player);
Json make_player(Desk& desk);

// The answer to every request that changes the profile.
Reply show_player(const Json& player);

// Takes the price from the purse; false, and nothing taken, when there is too little.
bool pay(Json& player, std::string_view currency, std::int64_t price);
void add(Json& record, std::string_view key, std::int64_t amount);

// Whether the one has shut the other out of the rooms that he hosts.
bool has_blocked(Desk& desk, const Json& one, const Json& other);

// All that a guest has earned and bought goes to his account, once.
void take_along(Desk& desk, Json& account, Json guest);

bool holds(const Json& list, const Json& value);
void add_once(Json& list, const Json& value);

// A nameplate tag's price in credits; 0 for none.
std::int64_t tag_price(std::string_view id);

// What a match that was played to its end brings and costs.
void book_result(Desk& desk, const Json& submission);

}  // namespace zrv
