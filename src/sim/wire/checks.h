// What a client accepts of its server: one wrong value refuses the whole record.
#pragma once

#include <optional>
#include <string_view>

#include "base/json_fwd.h"
#include "sim/wire/events.h"
#include "sim/wire/snapshot.h"

namespace zrv {

struct Content;

std::optional<Snapshot> parse_snapshot(const Json& packet, std::string_view match_id, const Content& content);
std::optional<ConfirmedEvent> parse_event(const Json& value, std::string_view match_id,
                                          const Content& content);

}  // namespace zrv
