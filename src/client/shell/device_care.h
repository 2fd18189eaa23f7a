// Looks after the device that the game runs on: its frames, its heat, and what players are told of it.
#pragma once

#include <functional>

#include "client/device/thermal_guard.h"
#include "client/quality/performance_governor.h"
#include "client/shell/heat_overlay.h"
#include "client/shell/match_stage.h"

namespace zrv {

class DeviceCare {
 public:
  // All of it outlives this. `quit` ends the game in good order.
  DeviceCare(const Services& services, UiRoot& ui, const MatchStage& stage, std::function<void()> quit);

  FrameRate frames;
  ZrvThermalGuard heat;
  ZrvPerformanceGovernor governor;

 private:
  void take_heat(int level);

  const Services services_;
  std::vector<Connection> connections_;
};

}  // namespace zrv
