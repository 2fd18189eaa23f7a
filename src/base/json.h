// JSON values that keep their key order and tell whole numbers from reals, and the checks with
// which foreign records are read. Nothing here throws.
// Headers that only name the type include json_fwd.h.
#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <optional>
#include <string>
#include <string_view>

#include <nlohmann/json.hpp>

#include "base/json_fwd.h"
#include "base/math.h"

namespace zrv {

// Nothing when the text is not one JSON value or nests more than max_depth lists and records.
// Of a key that appears twice in a record the last value counts.
std::optional<Json> parse_json(std::string_view text, int max_depth = 32);

// Compact text; whole reals are written without a point. Broken UTF-8 is replaced.
std::string to_text(const Json& value);

// The value under the key; null when it is absent or `record` is no record.
const Json& field(const Json& record, std::string_view key);

// True for a record whose keys all stand in the list.
bool has_only_keys(const Json& record, std::initializer_list<std::string_view> keys);

// Each answers nothing when the value has another type or lies outside the bounds.
// A whole number may be written 3 or 3.0.
std::optional<std::int64_t> read_whole(const Json& value, std::int64_t min, std::int64_t max);
std::optional<double> read_real(const Json& value, double min, double max);
std::optional<bool> read_bool(const Json& value);
// Length in bytes.
std::optional<std::string> read_text(const Json& value, std::size_t min = 0,
                                     std::size_t max = std::numeric_limits<std::size_t>::max());
// [x,y,z], each finite and of absolute value up to `limit`.
std::optional<Vec3> read_vec3(const Json& value, double limit);

}  // namespace zrv
