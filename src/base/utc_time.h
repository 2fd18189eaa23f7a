// Moments as the backend writes them: "2026-02-28T23:59:59.25Z".
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace zrv {

// Whole seconds since 1970, the fraction cut off. Only "Z" and "+00:00" are accepted as offset, up
// to 7 digits as fraction, and days that the calendar has.
std::optional<std::int64_t> parse_utc(std::string_view text);
// "2026-02-28T23:59:59Z"
std::string utc_text(std::int64_t unix_seconds);

}  // namespace zrv
