// Spaces and letters of ASCII; all other characters stay as they are, whatever the language of the machine.
#pragma once

#include <string>
#include <string_view>

namespace zrv {

inline constexpr std::string_view SPACES = " \t\r\n\v\f";

constexpr bool is_space(char c) {
  return SPACES.find(c) != std::string_view::npos;
}
constexpr char lower_case(char c) {
  return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}
constexpr char upper_case(char c) {
  return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}

std::string lower_case(std::string text);
std::string upper_case(std::string text);

// Without the spaces at both ends.
std::string_view trimmed(std::string_view text);

}  // namespace zrv
