#include "engine/color.h"

#include <charconv>
#include <system_error>

namespace zrv {

std::optional<Color> color_from(std::string_view text) {
  std::uint32_t value = 0;
  if (text.size() != 7 || text[0] != '#') return std::nullopt;
  const char* end = text.data() + text.size();
  const auto read = std::from_chars(text.data() + 1, end, value, 16);
  if (read.ec != std::errc() || read.ptr != end) return std::nullopt;
  return Color::hex(value);
}

}  // namespace zrv
