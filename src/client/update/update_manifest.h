// What the download site tells about the latest build, and which addresses an update may come from: that
// site alone.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace zrv {

class ZrvVersion;

struct UpdateInfo {
  bool ok = false;        // the package can be downloaded
  std::string_view code;  // "ok", "invalid_manifest", "untrusted_url" or "incomplete"
  bool newer = false;     // than the running build
  std::string version;
  std::int64_t version_code = -1;  // -1: the manifest has none
  std::string sha256;              // 64 hexadecimal digits
  std::int64_t size_bytes = 0;
  std::string url;
  std::string changelog_url;
  std::string summary;
  std::vector<std::string> notes;  // what was added, changed and fixed, in this order
};

namespace ZrvUpdateManifest {

// All on the site that the build names.
extern const std::string_view HOST;
extern const std::string_view ORIGIN;  // without a path
extern const std::string_view LATEST_URL;
extern const std::string_view DOWNLOAD_URL;  // for people
extern const std::string_view DEFAULT_APK;
extern const std::string_view DEFAULT_CHANGELOG;
constexpr std::int64_t MAX_BYTES = 512 << 20;
constexpr std::size_t MAX_NOTES = 12;

bool allowed_url(std::string_view url);
// Any JSON value will do.
UpdateInfo parse(const Json& manifest, const ZrvVersion& running);

}  // namespace ZrvUpdateManifest
}  // namespace zrv
