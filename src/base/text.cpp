#include "base/text.h"

namespace zrv {

std::string lower_case(std::string text) {
  for (char& c : text) c = lower_case(c);
  return text;
}

std::string upper_case(std::string text) {
  for (char& c : text) c = upper_case(c);
  return text;
}

std::string_view trimmed(std::string_view text) {
  const std::size_t begin = text.find_first_not_of(SPACES);
  if (begin == std::string_view::npos) return {};
  return text.substr(begin, text.find_last_not_of(SPACES) + 1 - begin);
}

}  // namespace zrv
