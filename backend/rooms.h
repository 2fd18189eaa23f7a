// Crews that meet by a code and play together.
#pragma once

#include <string>
#include <string_view>

#include "backend/desk.h"

namespace zrv {

// "lobby", "allocating" or "active". In the lobby everybody has to get ready again.
void set_room_state(Desk& desk, std::string_view room_id, std::string_view state);

void leave_rooms(Desk& desk, const std::string& player_id);

}  // namespace zrv
