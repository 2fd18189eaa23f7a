// A browser gets the game's content in parts, one after the other. Elsewhere all of it is at hand.
#pragma once

#include <string>
#include <string_view>

namespace zrv {

// How much of a part is there; 1 once its files can be read. The first question sends for it.
double arrived(const std::string& part);
// Whether it doesn't come because the connection is lost. Whoever goes on asking for it gets it later.
bool is_cut_off(const std::string& part);

// What every match needs, beside its street.
inline constexpr std::string_view MATCH_PART = "match";
// What is only heard, and can come while one plays.
inline constexpr std::string_view VOICES_PART = "voices";
// The part in which the model of a street comes.
std::string part_of_street(std::string_view path);

}  // namespace zrv
