// Text character by character.
#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace zrv {

// Takes the first character off the text; nothing when the text is empty or starts with bytes that
// are no UTF-8 (overlong forms and surrogates included).
std::optional<char32_t> take_character(std::string_view& rest);

void append_character(std::string& out, char32_t character);

// Whether the byte is the first of a character; the others follow it.
inline bool starts_character(char byte) {
  return (static_cast<unsigned char>(byte) & 0xc0) != 0x80;
}

std::size_t count_characters(std::string_view text);

// The text's first `count` characters, never half of one.
std::string_view first_characters(std::string_view text, std::size_t count);

// Length as the backend counts it: characters above U+FFFF are two.
std::size_t utf16_length(std::string_view text);

}  // namespace zrv
