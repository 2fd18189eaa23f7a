#include "sim/rules/numbers.h"

#include "base/json.h"

namespace zrv::ZrvRules {

std::optional<std::int64_t> whole(const Json& value, std::int64_t minimum, std::int64_t maximum) {
  return read_whole(value, minimum, maximum);
}

bool integer(const Json& value, std::int64_t minimum, std::int64_t maximum) {
  return whole(value, minimum, maximum).has_value();
}

std::optional<Vec3> vector(const Json& value) {
  return read_vec3(value, MAX_COORDINATE);
}

bool vector_valid(const Json& value) {
  return vector(value).has_value();
}

}  // namespace zrv::ZrvRules
