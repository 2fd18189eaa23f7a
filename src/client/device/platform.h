// What the phone's own system does for the game. A phone build provides it; desktops and browsers have none,
// and everybody does without.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/signal.h"

namespace zrv {

// Builds of it differ in what they can do: ask ZrvNativeMethods::supports before calling a method. Those that
// a build lacks do nothing.
class ZrvPlatform {
 public:
  virtual ~ZrvPlatform() = default;
  virtual bool has_native_method(std::string_view name) const = 0;

  // --- Screen readers. `payload` describes the menu; false when it was refused.
  virtual bool publish_menu(const std::string& /*payload*/) { return false; }
  virtual void focus_menu(const std::string& /*id*/, int /*epoch*/) {}
  Signal<std::string, std::string, std::string, int> accessibility_action;  // id, action, value, epoch

  // --- How large the player wants texts: 1 is the system's standard.
  virtual double get_font_scale() { return 0.0; }
  virtual std::string get_font_scale_diagnostics() { return {}; }

  // --- Volume keys, which are reported and don't change the volume while they are captured.
  virtual void set_volume_capture(bool /*on*/) {}
  Signal<std::string, bool> volume_key;  // "up" or "down", pressed

  // --- Heat: a level from 0 to 6 and degrees Celsius. Negative or nothing: no reading.
  virtual std::optional<int> get_thermal_status() { return {}; }
  virtual std::optional<double> get_battery_temperature() { return {}; }

  // --- The system's share sheet. The outcome is "presented" or "failed" and may come during the call.
  virtual void share_png(const std::string& /*base64*/, const std::string& /*text*/) {}
  virtual void share_invite(const std::string& /*room_code*/) {}
  Signal<std::string> share_outcome;
  Signal<> platform_resumed;  // the game is in front again

  // --- The system's installer. The outcome is "presented", "permission_required" or "failed:" and a code.
  virtual bool can_install_updates() { return false; }
  virtual void install_update(const std::string& /*path*/, const std::string& /*sha256*/) {}
  virtual void open_install_settings() {}
  Signal<std::string> update_install;
};

namespace ZrvNativeMethods {

inline bool supports(const ZrvPlatform* platform, std::string_view method) {
  return platform && platform->has_native_method(method);
}

}  // namespace ZrvNativeMethods
}  // namespace zrv
