// Crews that meet by a code and play together.
#pragma once

#include <string>
#include <string_view>

#include "backend/desk.h"

namespace zrv {

// The match of a room runs ("active") or is over ("lobby"): then everybody has to get ready again.
void set_room_state(Desk& desk, const Json& match, std::string_view state);

void leave_rooms(Desk& desk, const std::string& player_id);

}  // namespace zrv
