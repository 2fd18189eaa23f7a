// Checks of numbers and points that arrive in JSON.
#pragma once

#include <cstdint>
#include <optional>

#include "base/json_fwd.h"
#include "base/math.h"

namespace zrv::ZrvRules {

inline constexpr std::int64_t MAX_WHOLE = 4294967295;
inline constexpr double MAX_COORDINATE = 10000.0;

// A number without a fraction inside the bounds; 3 and 3.0 alike.
bool integer(const Json& value, std::int64_t minimum = 0, std::int64_t maximum = MAX_WHOLE);
std::optional<std::int64_t> whole(const Json& value, std::int64_t minimum = 0,
                                  std::int64_t maximum = MAX_WHOLE);

// Exactly three finite numbers, each within ±10000.
bool vector_valid(const Json& value);
std::optional<Vec3> vector(const Json& value);

}  // namespace zrv::ZrvRules
