#include "assets/sound/sources.h"

#include <algorithm>

namespace zrv::assets {

namespace {

constexpr std::uint64_t STEP = 0x9E3779B97F4A7C15ull;

std::uint64_t scrambled(std::uint64_t z) {
  z = (z ^ (z >> 30)) * 0xBF58476D1CE4E5B9ull;
  z = (z ^ (z >> 27)) * 0x94D049BB133111EBull;
  return z ^ (z >> 31);
}

}  // namespace

// Seeds that are neighbours must start far apart: a layer that repeats another one a few samples later does
// not sound like a second one, but like a comb.
Dice::Dice(std::uint32_t seed) : state_(scrambled(seed + STEP)) {}

double Dice::next() {
  state_ += STEP;
  return double(scrambled(state_) >> 11) * 0x1.0p-53;
}

Samples white_noise(double seconds, std::uint32_t seed) {
  Dice dice(seed);
  return rendered(seconds, [&](double) { return dice.between(-1, 1); });
}

Samples pink_noise(double seconds, std::uint32_t seed) {
  Dice dice(seed);
  double b0 = 0, b1 = 0, b2 = 0;
  return rendered(seconds, [&](double) {
    const double white = dice.between(-1, 1);
    b0 = 0.99765 * b0 + white * 0.0990460;
    b1 = 0.96300 * b1 + white * 0.2965164;
    b2 = 0.57000 * b2 + white * 1.0526913;
    return 0.25 * (b0 + b1 + b2 + white * 0.1848);
  });
}

namespace {

template <class Shape>
Samples oscillator(double seconds, Glide hz, double phase, Shape shape) {
  return rendered(seconds, [&](double t) {
    const double step = hz.at(t) / RATE;
    const double value = shape(phase, step);
    phase += step;
    phase -= std::floor(phase);
    return value;
  });
}

// What rounds off the jump of a sampled edge at phase 0.
double edge(double phase, double step) {
  if (phase < step) {
    const double x = phase / step;
    return x + x - x * x - 1;
  }
  if (phase > 1 - step) {
    const double x = (phase - 1) / step;
    return x * x + x + x + 1;
  }
  return 0;
}

}  // namespace

Samples sine(double seconds, Glide hz, double phase) {
  return oscillator(seconds, hz, phase, [](double p, double) { return std::sin(TURN * p); });
}

Samples saw(double seconds, Glide hz) {
  return oscillator(seconds, hz, 0.5, [](double p, double step) { return 2 * p - 1 - edge(p, step); });
}

Samples square(double seconds, Glide hz, double width) {
  return oscillator(seconds, hz, 0, [width](double p, double step) {
    const double fall = p + 1 - width;
    return (p < width ? 1 : -1) + edge(p, step) - edge(fall - std::floor(fall), step);
  });
}

Samples struck(std::span<const Mode> modes, double pitch, double blow) {
  double longest = 0;
  for (const Mode& mode : modes) longest = std::max(longest, mode.seconds);
  Samples out = silence(longest);
  for (const Mode& mode : modes) {
    const double hz = mode.hz * pitch;
    if (hz > 0.45 * RATE) continue;
    // A blow of finite width leaves out what swings faster than it lasts.
    const double softness = std::exp(-std::pow(hz * blow * 2, 2));
    const Samples ring = decaying(sine(mode.seconds, hz), mode.seconds);
    mix(out, ring, 0, mode.level * softness);
  }
  return out;
}

}  // namespace zrv::assets
