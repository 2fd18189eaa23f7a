// What developers try out in a game that runs, without building it anew: `zrv-perf-override.cfg` among the
// player's files. For example:
//
//   [perf]
//   scale=0.5
//   off="hud, presentations, Lamp*"
#pragma once

#include <optional>

#include "base/files.h"
#include "client/quality/performance_governor.h"

namespace zrv::PerformanceOverride {

struct Turns {
  FrameRate& frames;
  ZrvPerformanceGovernor& governor;
};
// Turns what the file names, in a world that stands in its tree. Without a sound file nothing changes.
void apply(Files& files, Stage& world, const Turns& turns);
// The heat that the device is to have in place of its own.
std::optional<int> thermal(Files& files);

}  // namespace zrv::PerformanceOverride
