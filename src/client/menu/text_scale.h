// How large texts are: as the player has set it for the whole device.
#pragma once

#include <optional>
#include <string_view>

#include "base/json_fwd.h"

namespace zrv {

class UiRoot;
class ZrvPlatform;
struct Features;

class TextScale {
 public:
  static constexpr float LEAST = 1.0f, MOST = 1.5f;

  // All of it outlives this.
  TextScale(UiRoot& ui, ZrvPlatform* platform, const Features& features)
      : ui_(ui), platform_(platform), features_(features) {}

  // At the start ("ready") and when the program comes back to the front ("resume"). The whole interface
  // follows. False when the device has no usable answer; then all stays as it is.
  bool refresh_native_text_scale(std::string_view phase);

  // What there is to know when texts have the wrong size on some phone.
  Json font_diagnostic_record(std::optional<double> value) const;

 private:
  void log_native_font_diagnostic(std::string_view phase, std::optional<double> value, float before);

  UiRoot& ui_;
  ZrvPlatform* platform_;
  const Features& features_;
  int printed_ = 0;
};

}  // namespace zrv
