// Where sound comes from: noise, oscillators and struck objects. Seeds make every run alike.
#pragma once

#include <cstdint>
#include <span>

#include "assets/sound/samples.h"

namespace zrv::assets {

// Random numbers that are the same with every compiler, unlike the library's distributions.
class Dice {
 public:
  explicit Dice(std::uint32_t seed);
  double next();  // 0 to 1
  double between(double low, double high) { return low + (high - low) * next(); }

 private:
  std::uint64_t state_;
};

Samples white_noise(double seconds, std::uint32_t seed);
// Noise with 3 dB less an octave: rain, crowds, wind.
Samples pink_noise(double seconds, std::uint32_t seed);

Samples sine(double seconds, Glide hz, double phase = 0);
// A saw without the harmonics that a sampled one would fold back.
Samples saw(double seconds, Glide hz);
Samples square(double seconds, Glide hz, double width = 0.5);

// One way in which a struck object rings.
struct Mode {
  double hz, level, seconds;  // to a thousandth
};
// The object struck at 0. `blow` is how long the two touch, in seconds: short ones ring the high modes, as
// steel on steel does.
Samples struck(std::span<const Mode> modes, double pitch = 1, double blow = 0.00005);

}  // namespace zrv::assets
