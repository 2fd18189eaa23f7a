#include "client/device/version.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>
#include <optional>

#include "base/features.h"
#include "base/files.h"
#include "base/json.h"
#include "base/resources.h"
#include "base/settings.h"
#include "base/text.h"

namespace zrv {
namespace {

constexpr const char* SEEN_FILE = "whats-new.cfg";
constexpr const char* SEEN_SECTION = "whats_new";
constexpr const char* SEEN_KEY = "seen_code";
constexpr std::int64_t MOST = std::numeric_limits<std::int64_t>::max();

std::optional<std::int64_t> whole(std::string_view text) {
  std::int64_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

std::vector<std::string_view> split(std::string_view text) {
  std::vector<std::string_view> parts;
  for (std::size_t at = 0; at <= text.size();) {
    const std::size_t dot = std::min(text.find('.', at), text.size());
    parts.push_back(text.substr(at, dot - at));
    at = dot + 1;
  }
  return parts;
}

struct Version {
  std::array<std::int64_t, 3> core{};
  std::vector<std::string_view> before;  // what makes it a version before the release: "rc", "1"
};

Version parse_version(std::string_view text) {
  text = trimmed(text);
  if (text.starts_with('v')) text.remove_prefix(1);
  text = text.substr(0, text.find('+'));
  Version version;
  const std::size_t dash = text.find('-');
  if (dash != text.npos) version.before = split(text.substr(dash + 1));
  const auto core = split(text.substr(0, dash));
  for (std::size_t i = 0; i < std::min(core.size(), version.core.size()); ++i)
    version.core[i] = whole(core[i]).value_or(0);
  return version;
}

template <class T>
int order(const T& a, const T& b) {
  return a < b ? -1 : b < a ? 1 : 0;
}

int compare_identifiers(std::string_view a, std::string_view b) {
  const auto number_a = whole(a), number_b = whole(b);
  if (number_a && number_b) return order(*number_a, *number_b);
  if (number_a || number_b) return number_a ? -1 : 1;
  return order(a, b);
}

std::vector<std::string> read_lines(const Json& list) {
  std::vector<std::string> lines;
  for (const Json& line : list.is_array() ? list : Json::array())
    if (auto text = read_text(line, 1)) lines.push_back(std::move(*text));
  return lines;
}

}  // namespace

ZrvVersion::ZrvVersion(const Resources& files, const Features& features)
    : platform_(features.web      ? "web"
                : features.mobile ? "android"
                                  : "desktop") {
  const Json record = files.read_json("Content/version.json").value_or(Json());
  version_ = read_text(field(record, "version")).value_or("0.0.0");
  code_ = read_whole(field(record, "version_code"), 0, MOST).value_or(0);
  build_ = read_text(field(record, "build")).value_or("unknown");
}

int ZrvVersion::compare(std::string_view a, std::string_view b) {
  const Version one = parse_version(a), other = parse_version(b);
  if (one.core != other.core) return order(one.core, other.core);
  if (one.before.empty() || other.before.empty()) return order(one.before.empty(), other.before.empty());
  for (std::size_t i = 0; i < std::min(one.before.size(), other.before.size()); ++i)
    if (const int found = compare_identifiers(one.before[i], other.before[i]); found != 0) return found;
  return order(one.before.size(), other.before.size());
}

bool ZrvVersion::newer_available(const Json& manifest) const {
  constexpr double ANY = std::numeric_limits<double>::max();
  if (const auto theirs = read_real(field(manifest, "version_code"), -ANY, ANY))
    return std::trunc(*theirs) > static_cast<double>(code_);
  const auto theirs = read_text(field(manifest, "version"), 1);
  return theirs && compare(*theirs, version_) > 0;
}

bool ZrvVersion::should_show_whats_new(Files& files) const {
  const Settings seen(files, SEEN_FILE);
  return read_whole(seen.get(SEEN_SECTION, SEEN_KEY), 0, MOST).value_or(-1) < code_;
}

void ZrvVersion::mark_whats_new_seen(Files& files) const {
  Settings seen(files, SEEN_FILE);
  seen.set(SEEN_SECTION, SEEN_KEY, code_);
  seen.save();  // when that fails the news is shown once more
}

std::vector<Release> read_changelog(const Resources& files) {
  std::vector<Release> releases;
  const Json changelog = files.read_json("Content/changelog.json").value_or(Json());
  const Json& list = field(changelog, "releases");
  for (const Json& record : list.is_array() ? list : Json::array()) {
    const auto words = [&](const char* key) { return read_text(field(record, key)).value_or(""); };
    const Json& sections = field(record, "sections");
    const auto lines = [&](const char* key) { return read_lines(field(sections, key)); };
    releases.push_back({.version = words("version"),
                        .date = words("date"),
                        .summary = words("summary"),
                        .added = lines("added"),
                        .changed = lines("changed"),
                        .fixed = lines("fixed"),
                        .known_issues = lines("known_issues")});
  }
  return releases;
}

}  // namespace zrv
