#include "client/input/volume_keys.h"

#include <string>
#include <utility>

#include "base/features.h"
#include "base/json.h"
#include "base/log.h"
#include "base/main_loop.h"
#include "base/settings.h"
#include "client/device/platform.h"

namespace zrv {
namespace {

constexpr std::string_view SECTION = "controls", KEY = "volume_buttons";

}  // namespace

VolumeKeys::VolumeKeys(Files& files, ZrvInputRouter& router, const MainLoop& loop, const Features& features,
                       std::function<void(bool)> set_volume_capture)
    : files_(files),
      router_(router),
      loop_(loop),
      traced_(features.debug),
      set_volume_capture_(std::move(set_volume_capture)),
      wanted_(read_bool(Settings(files, std::string(FILE)).get(SECTION, KEY)).value_or(true)) {}

bool VolumeKeys::set_volume_buttons(bool enabled) {
  wanted_ = enabled;
  Settings file(files_, std::string(FILE));
  file.set(SECTION, KEY, enabled);
  return file.save();
}

void VolumeKeys::update_volume_capture(bool in_match) {
  const bool on = in_match && router_.enabled() && wanted_;
  if (!set_volume_capture_ || on == volume_capture_on_) return;
  volume_capture_on_ = on;
  set_volume_capture_(on);
  // Its release will not be told.
  if (!on) router_.volume_key(VolumeKey::up, false);
}

void VolumeKeys::on_volume_key(VolumeKey key, bool pressed) {
  router_.volume_key(key, pressed);
  if (!traced_) return;
  print_diagnostic({{"zrv_stage", "volume_key"},
                    {"key", key == VolumeKey::up ? "up" : "down"},
                    {"pressed", pressed},
                    {"frame", loop_.frames()},
                    {"ms", loop_.clock().ms()}});
}

void VolumeKeys::link(ZrvPlatform& platform) {
  keys_ = platform.volume_key.connect([this](const std::string& key, bool pressed) {
    if (const auto which = from_text<VolumeKey>(key)) on_volume_key(*which, pressed);
  });
  if (!traced_) return;
  print_diagnostic({{"zrv_stage", "volume_capture_link"},
                    {"error", 0},
                    {"has_signal", static_cast<bool>(set_volume_capture_)}});
}

}  // namespace zrv
