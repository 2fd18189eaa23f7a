// What a player sees of a phone that gets too hot: a warning, and later the seconds until the game closes.
#pragma once

#include "client/device/thermal_guard.h"
#include "client/services.h"
#include "engine/ui/ui_root.h"

namespace zrv {

class HeatOverlay : public Control {
 public:
  // Both outlive it. It fills its layer.
  HeatOverlay(const Services& services, ZrvThermalGuard& guard);

 protected:
  void on_ready() override;

 private:
  void show_thermal_banner(bool shown);
  void layout_thermal_banner();
  void show_thermal_countdown();

  const Services services_;
  ZrvThermalGuard& guard_;
  NodeRef<Control> banner_;
};

}  // namespace zrv
