// Fields of records that the contracts have checked: what is absent reads as nothing.
#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace zrv {

inline std::string text_of(const Json& record, std::string_view key) {
  return read_text(field(record, key)).value_or("");
}

template <class Number = int>
Number whole_of(const Json& record, std::string_view key) {
  return static_cast<Number>(
      read_whole(field(record, key), 0, std::numeric_limits<Number>::max()).value_or(0));
}

inline bool flag_of(const Json& record, std::string_view key) {
  return read_bool(field(record, key)).value_or(false);
}

inline std::vector<std::string> texts_of(const Json& record, std::string_view key) {
  std::vector<std::string> texts;
  for (const Json& item : field(record, key)) texts.push_back(read_text(item).value_or(""));
  return texts;
}

}  // namespace zrv
