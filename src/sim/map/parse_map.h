// Reads a map's file and the files beside it. What comes out can be built without further tests.
#pragma once

#include "base/json_fwd.h"
#include "base/result.h"
#include "sim/map/map_data.h"

namespace zrv {

// Refused with the name of the first part that is wrong ("schema", "half", "zones" ...). `id` is the one
// asked for: defaults are made of it, but the file's own may differ.
Result<ZrvMapData> parse_map(const Json& file, std::string_view id);

// Skips wrong entries, and what exceeds the limits of the wire.
HeavySpots parse_heavy(const Json& file, std::string_view id);
// Four spots or none.
std::vector<PowerupSpot> parse_powerups(const Json& file, std::string_view id);
// Nothing when any entry is wrong.
std::optional<MapEnvironment> parse_environment(const Json& file);

}  // namespace zrv
