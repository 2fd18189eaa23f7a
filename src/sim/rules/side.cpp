#include "sim/rules/side.h"

#include <charconv>

namespace zrv {

std::optional<Side> Side::parse(std::string_view text) {
  if (text == "red") return Side(Team::red);
  if (text == "blue") return Side(Team::blue);
  if (text.size() < 2 || text[0] != 'a' || text[1] < '0' || text[1] > '9') return std::nullopt;
  int id = 0;
  const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), id);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return of_fighter(id);
}

std::string Side::text() const {
  if (key_ == -1) return "red";
  if (key_ == -2) return "blue";
  return "a" + std::to_string(key_);
}

}  // namespace zrv
