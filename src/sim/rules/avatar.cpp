/*
 * Checks avatars and converts them to and from JSON and the short wire text. One field list drives
 * all of it, so a field's name, member and table are stated once and both directions agree on the
 * order. Both readers fill an Avatar first and end with avatar_valid, so what they return has
 * passed the same check.
 */
#include "sim/rules/avatar.h"

#include <algorithm>
#include <charconv>
#include <span>
#include <vector>

#include "base/json.h"

namespace zrv {

namespace {

struct Field {
  const char* name;
  std::string Avatar::* value;
  std::span<const std::string_view> table;  // empty for a colour
};

// In wire order.
const std::array<Field, 8>& fields() {
  // Built on first use. The spans point at the tables in the header, which live as long as the
  // program.
  static const std::array<Field, 8> FIELDS{{
      {"base", &Avatar::base, ZrvRules::AVATAR_BASES},
      {"skin", &Avatar::skin, {}},
      {"hair", &Avatar::hair, {}},
      {"hair_style", &Avatar::hair_style, ZrvRules::HAIR_STYLES},
      {"facial_hair", &Avatar::facial_hair, ZrvRules::FACIAL_HAIR},
      {"top", &Avatar::top, {}},
      {"bottom", &Avatar::bottom, {}},
      {"accessory", &Avatar::accessory, ZrvRules::ACCESSORIES},
  }};
  return FIELDS;
}

bool is_colour(std::string_view text) {
  const auto hex = [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
  };
  // The length is tested first, so text[0] is not read from an empty string. Both letter cases
  // pass and are kept as given, so "#ABCDEF" and "#abcdef" are different values.
  return text.size() == 7 && text[0] == '#' && std::all_of(text.begin() + 1, text.end(), hex);
}

bool accepts(const Field& field, std::string_view value) {
  if (field.table.empty()) return is_colour(value);
  return std::find(field.table.begin(), field.table.end(), value) != field.table.end();
}

std::vector<std::string_view> split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  for (std::size_t start = 0;;) {
    const std::size_t end = text.find(separator, start);
    // Empty parts are kept: "a||b" gives three parts and an empty text gives one, so the caller
    // can rely on the count.
    parts.push_back(text.substr(start, end - start));
    if (end == std::string_view::npos) return parts;
    start = end + 1;
  }
}

// A whole decimal number with an optional sign, brought into the table's range.
std::optional<std::size_t> table_index(std::string_view text, std::size_t size) {
  // from_chars takes no plus sign, so one is dropped here. "+-2" keeps its plus and fails below.
  if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
  long long index = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), index);
  if (text.empty() || end != text.data() + text.size() || error == std::errc::invalid_argument)
    return std::nullopt;
  // from_chars leaves index untouched when the number is too large, so the sign decides which end
  // it goes to. For a table of 4, "+2" gives 2, "-1" gives 0 and "9" gives 3.
  if (error == std::errc::result_out_of_range)
    index = text.starts_with('-') ? 0 : static_cast<long long>(size);
  return static_cast<std::size_t>(std::clamp<long long>(index, 0, static_cast<long long>(size) - 1));
}

}  // namespace

namespace ZrvRules {

bool avatar_valid(const Avatar& avatar) {
  return std::ranges::all_of(fields(),
                             [&](const Field& field) { return accepts(field, avatar.*field.value); });
}

std::optional<Avatar> parse_avatar(const Json& value) {
  if (!value.is_object()) return std::nullopt;
  Avatar result;
  for (const Field& field : fields()) {
    const auto at = value.find(field.name);
    // Each of the eight fields must be there as a string; additional members are ignored.
    if (at == value.end() || !at->is_string()) return std::nullopt;
    result.*field.value = at->get<std::string>();
  }
  if (!avatar_valid(result)) return std::nullopt;
  return result;
}

bool avatar_valid(const Json& value) {
  return parse_avatar(value).has_value();
}

Json avatar_record(const Avatar& avatar) {
  Json record = Json::object();
  for (const Field& field : fields()) record[field.name] = avatar.*field.value;
  return record;
}

}  // namespace ZrvRules

std::string avatar_wire(const Avatar& avatar) {
  std::string wire;
  for (const Field& field : fields()) {
    // The first field, base, writes a number, so wire is empty only before it. A later empty value
    // still gets its separator, which keeps the count at eight.
    if (!wire.empty()) wire += '|';
    const std::string& value = avatar.*field.value;
    if (field.table.empty())
      wire += value.substr(std::min<std::size_t>(1, value.size()));
    else
      wire += std::to_string(std::ranges::find(field.table, value) - field.table.begin());
  }
  return wire;
}

std::optional<Avatar> avatar_from_wire(std::string_view wire) {
  const std::vector<std::string_view> parts = split(wire, '|');
  if (parts.size() != fields().size()) return std::nullopt;
  Avatar result;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const Field& field = fields()[i];
    if (field.table.empty()) {
      // The "#" is added unchecked: a part that already has one becomes "##" and fails in
      // avatar_valid.
      result.*field.value = "#" + std::string(parts[i]);
    } else {
      const auto index = table_index(parts[i], field.table.size());
      if (!index) return std::nullopt;
      // In "0|AABBCC|112233|1|2|FFFFFF|000000|3" the indexes 1, 2 and 3 give "fade", "beard" and
      // "cap".
      result.*field.value = field.table[*index];
    }
  }
  if (!ZrvRules::avatar_valid(result)) return std::nullopt;
  return result;
}

}  // namespace zrv
