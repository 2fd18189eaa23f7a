#include "sim/rules/numbers.h"

#include "base/json.h"

namespace zrv::ZrvRules {

std::optional<std::int64_t> whole(const Json& value, std::int64_t minimum, std::int64_t maximum) {
  if (!value.is_number()) return std::nullopt;
  if (value.is_number_unsigned() && value.get<std::uint64_t>() > static_cast<std::uint64_t>(INT64_MAX))
    return std::nullopt;
  std::int64_t number = 0;
  if (value.is_number_integer()) {
    number = value.get<std::int64_t>();
  } else {
    constexpr double EXACT = 9007199254740992.0;  // beyond 2^53 a double says nothing about fractions
    const double real = value.get<double>();
    if (!(std::abs(real) <= EXACT) || real != std::trunc(real)) return std::nullopt;
    number = static_cast<std::int64_t>(real);
  }
  if (number < minimum || number > maximum) return std::nullopt;
  return number;
}

bool integer(const Json& value, std::int64_t minimum, std::int64_t maximum) {
  return whole(value, minimum, maximum).has_value();
}

std::optional<Vec3> vector(const Json& value) {
  if (!value.is_array() || value.size() != 3) return std::nullopt;
  Vec3 result{0.0};
  for (int axis = 0; axis < 3; ++axis) {
    const Json& part = value[static_cast<std::size_t>(axis)];
    if (!part.is_number()) return std::nullopt;
    result[axis] = part.get<double>();
    if (!(std::abs(result[axis]) <= MAX_COORDINATE)) return std::nullopt;
  }
  return result;
}

bool vector_valid(const Json& value) {
  return vector(value).has_value();
}

}  // namespace zrv::ZrvRules
