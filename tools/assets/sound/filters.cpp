#include "assets/sound/filters.h"

#include <algorithm>
#include <array>

#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

// State-variable filter that stays stable while its corner moves.
struct Svf {
  double g = 0, k = 1, a = 0, s1 = 0, s2 = 0;
  double low = 0, band = 0, high = 0;

  void tune(double hz, double q) {
    g = std::tan(TURN / 2 * std::clamp(hz / RATE, 1e-5, 0.49));
    k = 1 / q;
    a = 1 / (1 + g * (g + k));
  }
  void step(double x) {
    high = (x - (g + k) * s1 - s2) * a;
    band = g * high + s1;
    low = g * band + s2;
    s1 = g * high + band;
    s2 = g * band + low;
  }
};

template <class Output>
Samples filtered(Samples sound, Glide hz, double q, Output output) {
  Svf filter;
  for (std::size_t i = 0; i < sound.size(); i++) {
    if (i % 16 == 0) filter.tune(hz.at(double(i) / RATE), q);
    filter.step(sound[i]);
    sound[i] = float(output(filter, sound[i]));
  }
  return sound;
}

}  // namespace

Samples low_pass(Samples sound, Glide hz, double q) {
  return filtered(std::move(sound), hz, q, [](const Svf& f, double) { return f.low; });
}
Samples high_pass(Samples sound, Glide hz, double q) {
  return filtered(std::move(sound), hz, q, [](const Svf& f, double) { return f.high; });
}
Samples band_pass(Samples sound, Glide hz, double q) {
  return filtered(std::move(sound), hz, q, [](const Svf& f, double) { return f.band * f.k; });
}
Samples peak_eq(Samples sound, double hz, double db, double q) {
  const double more = gain_of(db) - 1;
  return filtered(std::move(sound), hz, q,
                  [more](const Svf& f, double x) { return x + more * f.band * f.k; });
}
Samples low_shelf(Samples sound, double hz, double db) {
  const double more = gain_of(db) - 1;
  return filtered(std::move(sound), hz, 0.6, [more](const Svf& f, double x) { return x + more * f.low; });
}
Samples high_shelf(Samples sound, double hz, double db) {
  const double more = gain_of(db) - 1;
  return filtered(std::move(sound), hz, 0.6, [more](const Svf& f, double x) { return x + more * f.high; });
}

Samples saturated(Samples sound, double drive) {
  const double full = std::tanh(drive);
  for (float& s : sound) s = float(std::tanh(s * drive) / full);
  return sound;
}

Samples answers_of(const Samples& sound, const Street& street, unsigned seed) {
  Dice dice(seed);
  Samples out;
  // Both sides of the street, then further houses, each duller and weaker.
  double metres = 2 * street.nearest;
  for (int i = 0; i < 6; i++) {
    const Samples back = low_pass(sound, street.bright * std::pow(0.85, i));
    mix(out, back, metres / 343, 0.5 * std::pow(0.72, i));
    metres *= dice.between(1.25, 1.55);
  }
  return out;
}

Samples echo_of(const Samples& sound, const Street& street, unsigned seed) {
  Dice dice(seed + 1);
  Samples out = answers_of(sound, street, seed);
  out.resize(samples_in(seconds_of(sound) + street.tail));
  // The rest runs round eight delays that feed each other.
  constexpr int LINES = 8;
  std::array<std::vector<double>, LINES> line;
  std::array<std::size_t, LINES> at{};
  std::array<double, LINES> dull{}, back{};
  for (int i = 0; i < LINES; i++) {
    const double seconds = 0.029 * std::pow(1.17, i) * dice.between(0.97, 1.03);
    line[i].assign(samples_in(seconds), 0.0);
    back[i] = std::pow(0.001, seconds / street.tail);
  }
  const double pole = std::exp(-TURN * street.bright * 1.4 / RATE);
  const std::size_t delay = samples_in(street.nearest * 2 / 343);
  for (std::size_t i = delay; i < out.size(); i++) {
    std::array<double, LINES> value;
    double sum = 0, heard = 0;
    for (int n = 0; n < LINES; n++) {
      dull[n] = line[n][at[n]] * (1 - pole) + dull[n] * pole;
      value[n] = dull[n] * back[n];
      sum += value[n];
      heard += n % 2 ? -dull[n] : dull[n];
    }
    const double in = i - delay < sound.size() ? sound[i - delay] : 0.0;
    for (int n = 0; n < LINES; n++) {
      line[n][at[n]] = in + value[n] - sum * (2.0 / LINES);
      at[n] = (at[n] + 1) % line[n].size();
    }
    out[i] += float(0.12 * heard);
  }
  return faded(std::move(out), 0, street.tail * 0.3);
}

}  // namespace zrv::assets
