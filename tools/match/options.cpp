#include "tools/match/options.h"

#include <charconv>
#include <cstdio>
#include <string_view>

namespace zrv {

namespace {

bool read(std::string_view text, int& out) {
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), out);
  return error == std::errc() && end == text.data() + text.size() && out >= 0;
}

template <class E>
bool read(std::string_view text, E& out) {
  const auto value = from_text<E>(text);
  if (value) out = *value;
  return value.has_value();
}

bool read(std::string_view text, std::optional<PlayerSkill>& out) {
  out = from_text<PlayerSkill>(text);
  return out.has_value();
}

bool read(std::string_view text, std::string& out) {
  out = text;
  return !text.empty();
}

bool apply(RunOptions& options, std::string_view name, std::string_view value) {
  if (name == "--map") return read(value, options.map);
  if (name == "--mode") return read(value, options.mode);
  if (name == "--difficulty") return read(value, options.difficulty);
  if (name == "--seed") return read(value, options.seed);
  if (name == "--player") return read(value, options.player);
  if (name == "--matches") return read(value, options.matches);
  if (name == "--stream") return read(value, options.stream);
  if (name == "--picture") return read(value, options.picture);
  if (name == "--follow") return read(value, options.follow);
  if (name == "--from") return read(value, options.from);
  if (name == "--to") return read(value, options.to);
  return false;
}

}  // namespace

std::optional<RunOptions> parse_run_options(int argc, char** argv) {
  RunOptions options;
  for (int i = 1; i < argc; i += 2) {
    if (i + 1 < argc && apply(options, argv[i], argv[i + 1])) continue;
    std::fprintf(stderr, "Can't read '%s'. Usage: %s\n", argv[i], RUN_USAGE);
    return std::nullopt;
  }
  return options;
}

}  // namespace zrv
