// How the connection of a match fares, for developers.
#pragma once

#include <cstdint>

#include "base/json.h"

namespace zrv {

class LiveMatch;
class ZrvOnlineClient;

// How far the player has come with it.
Json connection_progress(const ZrvOnlineClient& client, std::int64_t now_ms);
Json live_figures(const LiveMatch& match, const ZrvOnlineClient& client, std::int64_t now_ms);

}  // namespace zrv
