#include "client/update/update_manifest.h"

#include <algorithm>

#include "base/json.h"
#include "base/text.h"
#include "base/utf8.h"
#include "client/device/version.h"

namespace zrv::ZrvUpdateManifest {

const std::string_view HOST = ZRV_DOWNLOAD_HOST;
const std::string_view ORIGIN = "https://" ZRV_DOWNLOAD_HOST;
const std::string_view LATEST_URL = "https://" ZRV_DOWNLOAD_HOST "/download/latest.json";
const std::string_view DOWNLOAD_URL = "https://" ZRV_DOWNLOAD_HOST "/download/";
const std::string_view DEFAULT_APK = "https://" ZRV_DOWNLOAD_HOST "/download/zorvane.apk";
const std::string_view DEFAULT_CHANGELOG = "https://" ZRV_DOWNLOAD_HOST "/changelog/";

namespace {

constexpr std::string_view SCHEME = "https://";
constexpr std::string_view HTTPS_PORT = ":443";
constexpr std::size_t MAX_URL = 512, MAX_VERSION = 64, MAX_LINE = 200, SHA256_DIGITS = 64;  // characters
constexpr std::int64_t MAX_VERSION_CODE = 2'100'000'000;

bool path_valid(std::string_view path) {
  const auto hides = [](char letter) {
    const auto code = static_cast<unsigned char>(letter);
    return code <= 32 || code == 127 || letter == '\\' || letter == '#';
  };
  return std::ranges::none_of(path, hides) && path.find("/../") == path.npos &&
         path.find("/./") == path.npos && !path.ends_with("/..") && !path.starts_with("//");
}

std::string download_url(const Json& manifest) {
  if (const Json& url = field(manifest, "url"); !url.is_null()) return read_text(url).value_or("");
  const Json& path = field(manifest, "path");
  if (path.is_null()) return std::string(DEFAULT_APK);
  const std::string text = read_text(path).value_or("");
  return text.starts_with('/') && !text.starts_with("//") ? std::string(ORIGIN) + text : "";
}

std::string line(std::string_view text) {
  return std::string(first_characters(text, MAX_LINE));
}

std::vector<std::string> read_notes(const Json& changelog) {
  std::vector<std::string> notes;
  for (const char* kind : {"added", "changed", "fixed"}) {
    const Json& list = field(changelog, kind);
    if (!list.is_array()) continue;
    for (const Json& entry : list) {
      const std::string text = read_text(entry).value_or("");
      if (!trimmed(text).empty() && notes.size() < MAX_NOTES) notes.push_back(line(trimmed(text)));
    }
  }
  return notes;
}

bool is_digest(std::string_view text) {
  return text.size() == SHA256_DIGITS && text.find_first_not_of("0123456789abcdef") == text.npos;
}

}  // namespace

bool allowed_url(std::string_view url) {
  if (!url.starts_with(SCHEME) || count_characters(url) > MAX_URL) return false;
  url.remove_prefix(SCHEME.size());
  const std::size_t slash = url.find('/');
  if (slash == url.npos) return false;
  std::string host = lower_case(std::string(url.substr(0, slash)));
  if (host.ends_with(HTTPS_PORT)) host.resize(host.size() - HTTPS_PORT.size());
  return host == HOST && path_valid(url.substr(slash));
}

UpdateInfo parse(const Json& manifest, const ZrvVersion& running) {
  UpdateInfo info{.code = "invalid_manifest"};
  const std::string version = read_text(field(manifest, "version"), 1).value_or("");
  const Json& code = field(manifest, "version_code");
  const auto version_code = read_whole(code, 1, MAX_VERSION_CODE);
  if (version.empty() || count_characters(version) > MAX_VERSION || (!code.is_null() && !version_code))
    return info;
  info.newer = running.newer_available(manifest);
  info.version = version;
  info.version_code = version_code.value_or(-1);
  const std::string changelog_url = read_text(field(manifest, "changelog_url")).value_or("");
  info.changelog_url = allowed_url(changelog_url) ? changelog_url : std::string(DEFAULT_CHANGELOG);
  const Json& changelog = field(manifest, "changelog");
  info.summary = line(read_text(field(changelog, "summary")).value_or(""));
  info.notes = read_notes(changelog);

  info.code = "untrusted_url";
  const std::string url = download_url(manifest);
  if (!allowed_url(url)) return info;
  info.url = url;
  info.code = "incomplete";
  const std::string sha256 = read_text(field(manifest, "sha256")).value_or("");
  const auto size = read_whole(field(manifest, "size_bytes"), 1, MAX_BYTES);
  if (!is_digest(sha256) || !size) return info;
  info.sha256 = sha256;
  info.size_bytes = *size;
  info.code = "ok";
  info.ok = true;
  return info;
}

}  // namespace zrv::ZrvUpdateManifest
