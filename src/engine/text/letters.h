// Walks over a text letter by letter.
#pragma once

#include "base/utf8.h"

namespace zrv {

// The letter at `at`, which moves on to the next one. A broken byte reads as one unknown letter.
inline char32_t next_letter(std::string_view text, std::size_t& at) {
  if (const auto first = static_cast<unsigned char>(text[at]); first < 0x80) {
    ++at;
    return first;
  }
  std::string_view rest = text.substr(at);
  const std::optional<char32_t> letter = take_character(rest);
  at = letter ? text.size() - rest.size() : at + 1;
  return letter.value_or(U'\uFFFD');
}

}  // namespace zrv
