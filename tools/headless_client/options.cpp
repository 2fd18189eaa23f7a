#include "tools/headless_client/options.h"

#include <charconv>
#include <cstdio>
#include <string_view>

#include "base/names.h"

namespace zrv {

namespace {

std::optional<int> read_number(std::string_view text) {
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  const bool whole = error == std::errc() && end == text.data() + text.size() && number >= 0;
  return whole ? std::optional(number) : std::nullopt;
}

bool apply(HeadlessOptions& options, std::string_view name, std::string_view value) {
  if (name == "--mode") {
    const auto mode = from_text<Mode>(value);
    options.mode = mode.value_or(options.mode);
    return mode.has_value();
  }
  if (name == "--meet") {
    options.room = value == "room";
    return options.room || value == "queue";
  }
  const auto number = read_number(value);
  if (!number) return false;
  if (name == "--clients")
    options.clients = *number;
  else if (name == "--delay")
    options.line.delay_ms = *number / 2;
  else if (name == "--jitter")
    options.line.jitter_ms = *number;
  else if (name == "--loss")
    options.line.loss = *number / 100.0;
  else if (name == "--cut")
    options.cut_after_s = *number;
  else if (name == "--server-process")
    options.server_process = *number;
  else
    return false;
  return true;
}

}  // namespace

std::optional<HeadlessOptions> parse_headless_options(int count, const char* const* values) {
  HeadlessOptions options;
  for (int i = 1; i < count; i += 2) {
    if (i + 1 < count && apply(options, values[i], values[i + 1])) continue;
    std::fputs(HEADLESS_USAGE, stderr);
    return std::nullopt;
  }
  return options;
}

}  // namespace zrv
