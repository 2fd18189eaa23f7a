// The scan that every text from the backend passes before the JSON parser sees it.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "sim/wire/schema.h"

namespace zrv::ZrvStrictJson {

inline constexpr std::size_t MAX_BYTES = 65536;

// True for one JSON value in bounded size, nesting and numbers, without lone surrogates. Where the
// type expects a whole number, 12.0 and 1.2e1 are refused. An unknown type asks for nothing.
bool valid(std::string_view text);
bool valid(std::string_view text, std::string_view type, const WireSchema& schema);

// Takes a quoted text off the front and answers what it says; nothing when it is malformed.
std::optional<std::string> take_quoted(std::string_view& rest);

void skip_space(std::string_view& rest);

}  // namespace zrv::ZrvStrictJson
