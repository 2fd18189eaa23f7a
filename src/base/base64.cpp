/*
 * Packs three bytes at a time into 24 bits and cuts them into four letters of six bits; the way
 * back gathers six bits a letter and gives out a byte whenever eight are there.
 */
#include "base/base64.h"

#include <cstdint>

namespace zrv {
namespace {

constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

std::string to_base64(std::string_view bytes) {
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (std::size_t at = 0; at < bytes.size(); at += 3) {
    const std::string_view three = bytes.substr(at, 3);
    std::uint32_t bits = 0;
    for (std::size_t i = 0; i < 3; ++i)
      bits = bits << 8 | (i < three.size() ? static_cast<unsigned char>(three[i]) : 0u);
    // One byte gives two letters and two "=": "M" becomes "TQ==".
    for (std::size_t i = 0; i < 4; ++i) text += i <= three.size() ? LETTERS[bits >> (18 - 6 * i) & 63u] : '=';
  }
  return text;
}

std::optional<std::string> from_base64(std::string_view text) {
  if (text.size() % 4 != 0) return std::nullopt;
  // A third "=" stays and is refused below, as it isn't in LETTERS.
  for (int i = 0; i < 2 && text.ends_with('='); ++i) text.remove_suffix(1);
  std::string bytes;
  std::uint32_t bits = 0;
  int count = 0;
  for (const char letter : text) {
    const std::size_t value = LETTERS.find(letter);
    if (value == std::string_view::npos) return std::nullopt;
    bits = bits << 6 | static_cast<std::uint32_t>(value);
    count += 6;
    if (count < 8) continue;
    count -= 8;
    bytes += static_cast<char>(bits >> count & 255u);
  }
  // Bits left over must be zero, so "TQ==" is read as "M" while "TR==" is refused.
  return (bits & ((1u << count) - 1u)) == 0 ? std::optional(bytes) : std::nullopt;
}

}  // namespace zrv
