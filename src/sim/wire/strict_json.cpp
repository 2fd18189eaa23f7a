#include "sim/wire/strict_json.h"

#include <algorithm>
#include <cstdint>

#include "base/json.h"
#include "base/text.h"
#include "base/utf8.h"

namespace zrv::ZrvStrictJson {

namespace {

constexpr int MAX_DEPTH = 32;
constexpr std::size_t MAX_NUMBER = 128;

bool take(std::string_view& rest, std::string_view expected) {
  if (!rest.starts_with(expected)) return false;
  rest.remove_prefix(expected.size());
  return true;
}

std::string_view take_digits(std::string_view& rest) {
  const std::string_view digits = rest.substr(0, rest.find_first_not_of("0123456789"));
  rest.remove_prefix(digits.size());
  return digits;
}

bool small_exponent(std::string_view digits) {
  if (digits.empty()) return false;
  digits.remove_prefix(std::min(digits.find_first_not_of('0'), digits.size()));
  return digits.size() < 3 || (digits.size() == 3 && digits <= "308");
}

bool number(std::string_view& rest, bool whole) {
  const std::string_view run = rest.substr(0, rest.find_first_not_of("+-0123456789.eE"));
  rest.remove_prefix(run.size());
  if (run.size() > MAX_NUMBER || (whole && run.find_first_of(".eE") != std::string_view::npos)) return false;

  std::string_view left = run;
  take(left, "-");
  const std::string_view digits = take_digits(left);
  if (digits.empty() || (digits.size() > 1 && digits[0] == '0')) return false;
  if (take(left, ".") && take_digits(left).empty()) return false;
  if (left.empty()) return true;  // 128 digits are finite
  if (!take(left, "e") && !take(left, "E")) return false;
  if (!take(left, "-")) take(left, "+");
  return small_exponent(take_digits(left)) && left.empty() && parse_json(run);
}

std::optional<char32_t> take_hex(std::string_view& rest) {
  if (rest.size() < 4) return std::nullopt;
  char32_t value = 0;
  for (const char c : rest.substr(0, 4)) {
    const std::size_t digit = std::string_view("0123456789abcdef").find(lower_case(c));
    if (digit == std::string_view::npos) return std::nullopt;
    value = value * 16 + static_cast<char32_t>(digit);
  }
  rest.remove_prefix(4);
  return value;
}

// What follows a backslash.
std::optional<char32_t> take_escape(std::string_view& rest) {
  constexpr std::string_view NAMES = "\"\\/bfnrt";
  constexpr std::string_view MEANINGS = "\"\\/\b\f\n\r\t";
  if (rest.empty()) return std::nullopt;
  const char name = rest[0];
  rest.remove_prefix(1);
  if (const std::size_t at = NAMES.find(name); at != std::string_view::npos)
    return static_cast<char32_t>(MEANINGS[at]);
  const auto high = name == 'u' ? take_hex(rest) : std::nullopt;
  if (!high || *high < 0xd800 || *high > 0xdfff) return high;
  if (*high > 0xdbff || !take(rest, "\\u")) return std::nullopt;
  const auto low = take_hex(rest);
  if (!low || *low < 0xdc00 || *low > 0xdfff) return std::nullopt;
  return 0x10000 + ((*high - 0xd800) << 10) + (*low - 0xdc00);
}

struct Scanner {
  std::string_view rest;

  // `type` is null where nothing is known about the value.
  bool value(const WireType* type, int depth) {
    skip_space(rest);
    if (rest.empty()) return false;
    const char first = rest[0];
    if (first == '{' || first == '[') return container(type, depth);
    if (first == '"') return take_quoted(rest).has_value();
    if (take(rest, "true") || take(rest, "false") || take(rest, "null")) return true;
    return number(rest, type && !type->list && type->kind == WireType::Kind::whole);
  }

  bool container(const WireType* type, int depth) {
    if (depth >= MAX_DEPTH) return false;
    const bool object = rest[0] == '{';
    const std::string_view end = object ? "}" : "]";
    rest.remove_prefix(1);
    skip_space(rest);
    if (take(rest, end)) return true;
    for (;;) {
      if (!(object ? member(type, depth) : item(type, depth))) return false;
      skip_space(rest);
      if (take(rest, end)) return true;
      if (!take(rest, ",")) return false;
      skip_space(rest);
    }
  }

  bool member(const WireType* type, int depth) {
    const auto key = take_quoted(rest);
    skip_space(rest);
    if (!key || !take(rest, ":")) return false;
    const WireField* field = type && type->record ? type->record->find(*key) : nullptr;
    return value(field ? &field->type : nullptr, depth + 1);
  }

  bool item(const WireType* type, int depth) {
    if (!type || !type->list) return value(nullptr, depth + 1);
    const WireType one = type->item();
    return value(&one, depth + 1);
  }
};

bool scan(std::string_view text, const WireType* type) {
  if (text.size() > MAX_BYTES) return false;
  Scanner scanner{text};
  if (!scanner.value(type, 0)) return false;
  skip_space(scanner.rest);
  return scanner.rest.empty();
}

}  // namespace

bool valid(std::string_view text) {
  return scan(text, nullptr);
}

bool valid(std::string_view text, std::string_view type, const WireSchema& schema) {
  const auto expected = schema.type(type);
  return scan(text, expected ? &*expected : nullptr);
}

std::optional<std::string> take_quoted(std::string_view& rest) {
  if (!take(rest, "\"")) return std::nullopt;
  std::string content;
  while (const auto character = take_character(rest)) {
    if (*character == '"') return content;
    if (*character < 32) return std::nullopt;
    const auto meant = *character == '\\' ? take_escape(rest) : character;
    if (!meant) return std::nullopt;
    append_character(content, *meant);
  }
  return std::nullopt;
}

void skip_space(std::string_view& rest) {
  rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r\n"), rest.size()));
}

}  // namespace zrv::ZrvStrictJson
