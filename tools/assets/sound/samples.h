// Sound in memory: one channel at RATE, full scale at 1, and what every sound does with it.
#pragma once

#include <cmath>
#include <cstddef>
#include <numbers>
#include <vector>

namespace zrv::assets {

inline constexpr int RATE = 44100;
inline constexpr double TURN = 2.0 * std::numbers::pi;

using Samples = std::vector<float>;

inline std::size_t samples_in(double seconds) {
  return std::size_t(std::lround(seconds * RATE));
}
inline double seconds_of(const Samples& sound) {
  return double(sound.size()) / RATE;
}
inline double gain_of(double db) {
  return std::pow(10.0, db / 20.0);
}
inline double db_of(double gain) {
  return 20.0 * std::log10(gain + 1e-12);
}

inline Samples silence(double seconds) {
  return Samples(samples_in(seconds), 0.0f);
}

// `f` gets the time in seconds.
template <class F>
Samples rendered(double seconds, F f) {
  Samples out(samples_in(seconds));
  for (std::size_t i = 0; i < out.size(); i++) out[i] = float(f(double(i) / RATE));
  return out;
}

// A value that glides from one number to another in equal steps of ratio, then stays: pitches, cut-offs.
struct Glide {
  double from, to, seconds;

  constexpr Glide(double constant) : from(constant), to(constant), seconds(1) {}  // NOLINT: reads as a number
  constexpr Glide(double start, double end, double time) : from(start), to(end), seconds(time) {}
  double at(double t) const { return t >= seconds ? to : from * std::pow(to / from, t / seconds); }
};

// Adds `part` from `at` seconds on; `into` grows where it must.
void mix(Samples& into, const Samples& part, double at = 0, double gain = 1);
// The same for a loop of fixed length: what passes its end comes in again at its start.
void mix_around(Samples& loop, const Samples& part, double at, double gain = 1);

Samples scaled(Samples sound, double gain);
// The sound, dying away to a thousandth in `seconds`.
Samples decaying(Samples sound, double seconds);
// The sound, rising over `in` and falling over `out` seconds, at its two ends.
Samples faded(Samples sound, double in, double out);
// The sound at exactly this length: cut or filled with silence.
Samples lasting(Samples sound, double seconds);
// The sound played `ratio` times as fast, so also that much higher.
Samples sped(const Samples& sound, double ratio);
// The last `seam` seconds are blended into the start, so that the end runs into the beginning.
Samples looped(const Samples& sound, double seam);

double peak_of(const Samples& sound);

}  // namespace zrv::assets
