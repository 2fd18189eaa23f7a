// A fighter's look: what can be chosen, the check, and the short text that travels in snapshots.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "base/json_fwd.h"

namespace zrv {

// Values are members of the tables below; colours are "#" and six hexadecimal digits.
struct Avatar {
  std::string base;
  std::string skin;
  std::string hair;
  std::string hair_style;
  std::string facial_hair;
  std::string top;
  std::string bottom;
  std::string accessory;

  bool operator==(const Avatar&) const = default;
};

namespace ZrvRules {

// Their order is the wire index: only ever append.
inline constexpr std::array<std::string_view, 9> AVATAR_BASES{
    "Male_Adult_04", "Male_Adult_06", "Male_Adult_09",   "Male_Adult_10",  "Male_Adult_12",
    "Male_Adult_17", "Male_Adult_18", "Female_Adult_01", "Female_Adult_04"};
inline constexpr std::array<std::string_view, 7> HAIR_STYLES{"short", "fade",   "braids",     "bald",
                                                             "afro",  "dreads", "dreads_long"};
inline constexpr std::array<std::string_view, 3> FACIAL_HAIR{"none", "goatee", "beard"};
inline constexpr std::array<std::string_view, 4> ACCESSORIES{"none", "chain", "glasses", "cap"};

bool avatar_valid(const Json& value);
bool avatar_valid(const Avatar& avatar);
std::optional<Avatar> parse_avatar(const Json& value);
Json avatar_record(const Avatar& avatar);

}  // namespace ZrvRules

// Eight fields joined by "|".
std::string avatar_wire(const Avatar& avatar);
// An index beyond its table gives the last entry; any other fault gives nothing.
std::optional<Avatar> avatar_from_wire(std::string_view wire);

}  // namespace zrv
