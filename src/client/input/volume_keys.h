// A phone's volume keys as fire and grenade: the platform hands them over while a match is played.
#pragma once

#include <functional>
#include <string_view>

#include "client/input/input_router.h"

namespace zrv {

class Files;
class MainLoop;
class ZrvPlatform;
struct Features;

class VolumeKeys {
 public:
  static constexpr std::string_view FILE = "zrv-volume-buttons.cfg";

  // `set_volume_capture` tells the platform to hand the keys to on_volume_key, or to stop; empty where there
  // is no such platform. All that is borrowed outlives this.
  VolumeKeys(Files& files, ZrvInputRouter& router, const MainLoop& loop, const Features& features,
             std::function<void(bool)> set_volume_capture);

  // The player's choice. Setting keeps it in the file; false when that failed.
  bool volume_buttons_enabled() const { return wanted_; }
  bool set_volume_buttons(bool enabled);

  // Each frame. `in_match`: a match is on the screen, and the program too.
  void update_volume_capture(bool in_match);
  void on_volume_key(VolumeKey key, bool pressed);
  // Hears the platform's keys from now on.
  void link(ZrvPlatform& platform);

 private:
  Files& files_;
  ZrvInputRouter& router_;
  const MainLoop& loop_;
  const bool traced_;
  const std::function<void(bool)> set_volume_capture_;
  bool wanted_;
  bool volume_capture_on_ = false;
  Connection keys_;
};

}  // namespace zrv
