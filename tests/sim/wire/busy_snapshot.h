// A match in which everything happens at once: as long as a snapshot gets, and sound for clients.
#pragma once

#include "sim/wire/snapshot.h"

namespace zrv {

inline constexpr const char* MATCH_ID = "6f1c2a34-9b1d-4c55-8e21-0d3a7b9c1e02";

Snapshot busy_snapshot();
// Eight fighters in the middle of a turf match.
Snapshot usual_snapshot();

std::string packet_text(const Snapshot& snapshot);

}  // namespace zrv
