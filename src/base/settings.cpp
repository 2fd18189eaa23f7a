#include "base/settings.h"

#include <algorithm>
#include <cassert>
#include <optional>
#include <utility>

#include "base/log.h"
#include "base/text.h"

namespace zrv {

namespace {

constexpr std::size_t MAX_SIZE = 4 << 20;

std::string_view take_line(std::string_view& rest) {
  const std::size_t end = std::min(rest.find('\n'), rest.size());
  std::string_view line = rest.substr(0, end);
  rest.remove_prefix(std::min(end + 1, rest.size()));
  if (line.ends_with('\r')) line.remove_suffix(1);
  return line;
}

std::optional<Json> parse_settings(std::string_view rest) {
  Json values = Json::object();
  Json* section = nullptr;
  while (!rest.empty()) {
    const std::string_view line = take_line(rest);
    if (line.empty() || line[0] == ';' || line[0] == '#') continue;
    if (line[0] == '[') {
      if (!line.ends_with(']')) return std::nullopt;
      section = &values[std::string(line.substr(1, line.size() - 2))];
      if (section->is_null()) *section = Json::object();
      continue;
    }
    const std::size_t equals = line.find('=');
    if (!section || equals == std::string_view::npos) return std::nullopt;
    auto value = parse_json(line.substr(equals + 1));
    if (!value) return std::nullopt;
    (*section)[std::string(trimmed(line.substr(0, equals)))] = std::move(*value);
  }
  return values;
}

// A name that reads back as it was written.
[[maybe_unused]] bool plain(std::string_view name) {
  return !name.empty() && name.find_first_of("=\r\n[];# \t") == std::string_view::npos;
}

}  // namespace

Settings::Settings(Files& files, std::string name)
    : files_(files), name_(std::move(name)), values_(Json::object()) {
  if (!files_.exists(name_)) return;
  const auto text = files_.read(name_, MAX_SIZE);
  auto values = text ? parse_settings(*text) : std::nullopt;
  if (values) {
    values_ = std::move(*values);
  } else {
    log_error("Unreadable settings file " + name_);
  }
}

void Settings::set(std::string_view section, std::string_view key, Json value) {
  assert(plain(section) && plain(key));
  Json& keys = values_[std::string(section)];
  if (keys.is_null()) keys = Json::object();
  keys[std::string(key)] = std::move(value);
}

void Settings::erase(std::string_view section, std::string_view key) {
  const auto keys = values_.find(std::string(section));
  if (keys != values_.end()) keys->erase(std::string(key));
}

void Settings::erase_section(std::string_view section) {
  values_.erase(std::string(section));
}

bool Settings::save() {
  std::string text;
  for (const auto& section : values_.items()) {
    text += '[' + section.key() + "]\n";
    for (const auto& item : section.value().items()) text += item.key() + '=' + to_text(item.value()) + '\n';
    text += '\n';
  }
  return files_.write(name_, text);
}

}  // namespace zrv
