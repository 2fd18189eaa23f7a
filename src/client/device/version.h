// Which build this is, what is new in it, and whether another one is newer.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/json_fwd.h"

namespace zrv {

class Files;
class Resources;
struct Features;

class ZrvVersion {
 public:
  // Reads Content/version.json. A build without one calls itself 0.0.0.
  ZrvVersion(const Resources& files, const Features& features);

  const std::string& version() const { return version_; }
  std::int64_t code() const { return code_; }  // grows with every published build
  const std::string& build() const { return build_; }
  std::string stamp() const { return "v" + version_ + " (" + build_ + ")"; }
  std::string_view platform() const { return platform_; }  // "android", "web" or "desktop"

  // By the rules of semantic versioning, for loosely written versions too: below 0, 0 or above.
  static int compare(std::string_view a, std::string_view b);
  // Whether the download site's manifest names a later build. Any JSON value will do.
  bool newer_available(const Json& manifest) const;

  // Whether nobody has seen this build's news yet. The player's files remember it.
  bool should_show_whats_new(Files& files) const;
  void mark_whats_new_seen(Files& files) const;

 private:
  std::string version_;
  std::string build_;
  std::int64_t code_;
  std::string_view platform_;
};

// One published version and what its players noticed.
struct Release {
  std::string version;
  std::string date;
  std::string summary;
  std::vector<std::string> added;
  std::vector<std::string> changed;
  std::vector<std::string> fixed;
  std::vector<std::string> known_issues;
};
// Content/changelog.json, newest first.
std::vector<Release> read_changelog(const Resources& files);

}  // namespace zrv
