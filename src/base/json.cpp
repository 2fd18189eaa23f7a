#include "base/json.h"

#include <algorithm>
#include <cmath>

#include "base/json_text.h"

namespace zrv {

namespace {

std::string quoted(const std::string& text) {
  return Json(text).dump(-1, ' ', false, Json::error_handler_t::replace);
}

void write(std::string& out, const Json& value) {
  if (value.is_structured()) {
    const bool record = value.is_object();
    out += record ? '{' : '[';
    bool first = true;
    for (const auto& item : value.items()) {
      if (!first) out += ',';
      first = false;
      if (record) out += quoted(item.key()) + ':';
      write(out, item.value());
    }
    out += record ? '}' : ']';
  } else if (value.is_number_float() && std::isfinite(value.get<double>())) {
    append_number(out, value.get<double>());
  } else if (value.is_string()) {
    out += quoted(value.get_ref<const std::string&>());
  } else {
    out += value.dump();
  }
}

}  // namespace

std::string to_text(const Json& value) {
  std::string out;
  write(out, value);
  return out;
}

const Json& field(const Json& record, std::string_view key) {
  static const Json absent;
  if (!record.is_object()) return absent;
  const auto& items = record.get_ref<const Json::object_t&>();
  const auto at =
      std::find_if(items.begin(), items.end(), [&](const auto& item) { return item.first == key; });
  return at == items.end() ? absent : at->second;
}

bool has_only_keys(const Json& record, std::initializer_list<std::string_view> keys) {
  if (!record.is_object()) return false;
  const auto& items = record.get_ref<const Json::object_t&>();
  return std::all_of(items.begin(), items.end(), [&](const auto& item) {
    return std::find(keys.begin(), keys.end(), item.first) != keys.end();
  });
}

std::optional<std::int64_t> read_whole(const Json& value, std::int64_t min, std::int64_t max) {
  if (!value.is_number()) return std::nullopt;
  std::int64_t whole = 0;
  if (value.is_number_float()) {
    const double real = value.get<double>();
    constexpr double EXACT = 9007199254740992.0;  // above this, reals skip whole numbers
    if (!(std::abs(real) <= EXACT) || real != std::trunc(real)) return std::nullopt;
    whole = static_cast<std::int64_t>(real);
  } else if (value.is_number_unsigned() &&
             value.get<std::uint64_t>() > std::uint64_t{std::numeric_limits<std::int64_t>::max()}) {
    return std::nullopt;
  } else {
    whole = value.get<std::int64_t>();
  }
  if (whole < min || whole > max) return std::nullopt;
  return whole;
}

std::optional<double> read_real(const Json& value, double min, double max) {
  if (!value.is_number()) return std::nullopt;
  const double real = value.get<double>();
  if (!std::isfinite(real) || real < min || real > max) return std::nullopt;
  return real;
}

std::optional<bool> read_bool(const Json& value) {
  if (!value.is_boolean()) return std::nullopt;
  return value.get<bool>();
}

std::optional<std::string> read_text(const Json& value, std::size_t min, std::size_t max) {
  if (!value.is_string()) return std::nullopt;
  const auto& text = value.get_ref<const std::string&>();
  if (text.size() < min || text.size() > max) return std::nullopt;
  return text;
}

std::optional<Vec3> read_vec3(const Json& value, double limit) {
  if (!value.is_array() || value.size() != 3) return std::nullopt;
  Vec3 point;
  for (int i = 0; i < 3; ++i) {
    const auto part = read_real(value[static_cast<std::size_t>(i)], -limit, limit);
    if (!part) return std::nullopt;
    point[i] = *part;
  }
  return point;
}

}  // namespace zrv
