// What a client accepts of its server: one wrong value refuses the whole record.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"
#include "sim/wire/events.h"
#include "sim/wire/snapshot.h"

namespace zrv {

struct Content;

std::optional<Snapshot> parse_snapshot(const Json& packet, std::string_view match_id, const Content& content);
std::optional<ConfirmedEvent> parse_event(const Json& value, std::string_view match_id,
                                          const Content& content);

// The events of one message, at most 32. A wrong kill, call-in or capture is skipped: the game can do
// without. Any other wrong entry ends the list, and the connection.
struct EventBatch {
  std::vector<ConfirmedEvent> events;  // those before the wrong entry when it is not sound
  bool sound = false;
};
EventBatch parse_events(const Json& list, std::string_view match_id, const Content& content);

}  // namespace zrv
