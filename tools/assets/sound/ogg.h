// Ogg Vorbis files. Written with the encoder itself and not through a sound-file library: those give every
// stream a random number, and equal sounds must give equal files.
#pragma once

#include <cstdint>
#include <span>

#include "assets/sound/samples.h"

namespace zrv::assets {

// One or two channels of equal length. `quality` from 0 to 1; 0.4 is about 75 kbit/s a channel.
std::vector<std::uint8_t> ogg(std::span<const Samples> channels, double quality, int rate = RATE);

}  // namespace zrv::assets
