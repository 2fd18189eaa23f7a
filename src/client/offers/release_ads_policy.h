// The rules of production ads, which a release ships inside the native add-on. They hold only when the add-on
// was built with the same file.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace zrv {

class Resources;

struct ZrvReleaseAdsPolicy {
  static constexpr std::size_t LIMIT = 16384;  // bytes

  std::string api_domain;  // of the backend that hears from the ad network

  // Empty when the file is missing or too long.
  static std::string bundled(const Resources& files);
  // `native_hash` is the SHA-256 that the add-on reports. Nothing when any rule is broken.
  static std::optional<ZrvReleaseAdsPolicy> validate(std::string_view body, std::string_view native_hash);
};

}  // namespace zrv
