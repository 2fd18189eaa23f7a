// The sounds by their ids, and how each leaves the studio.
#pragma once

#include <functional>
#include <span>
#include <string_view>

#include "assets/sound/samples.h"

namespace zrv::assets {

struct Sound {
  std::string_view id;  // "Audio/" id ".ogg"
  std::function<std::vector<Samples>()> make;
  double loudness;  // of the loudest 0.4 s
  bool loops = false;
};

std::span<const Sound> sound_catalogue();
// One or two channels, at their loudness.
std::vector<Samples> finished(const Sound& sound);

}  // namespace zrv::assets
