#include "assets/sound/samples.h"

#include <algorithm>

namespace zrv::assets {

void mix(Samples& into, const Samples& part, double at, double gain) {
  const std::size_t start = samples_in(at);
  if (into.size() < start + part.size()) into.resize(start + part.size());
  for (std::size_t i = 0; i < part.size(); i++) into[start + i] += float(gain * part[i]);
}

void mix_around(Samples& loop, const Samples& part, double at, double gain) {
  const std::size_t start = samples_in(at);
  for (std::size_t i = 0; i < part.size(); i++) loop[(start + i) % loop.size()] += float(gain * part[i]);
}

Samples scaled(Samples sound, double gain) {
  for (float& s : sound) s = float(s * gain);
  return sound;
}

Samples decaying(Samples sound, double seconds) {
  const double step = std::pow(0.001, 1.0 / (seconds * RATE));
  double level = 1;
  for (float& s : sound) {
    s = float(s * level);
    level *= step;
  }
  return sound;
}

Samples faded(Samples sound, double in, double out) {
  const std::size_t rise = std::min(samples_in(in), sound.size());
  const std::size_t fall = std::min(samples_in(out), sound.size());
  for (std::size_t i = 0; i < rise; i++) sound[i] *= float(i) / float(rise);
  for (std::size_t i = 0; i < fall; i++) sound[sound.size() - 1 - i] *= float(i) / float(fall);
  return sound;
}

Samples lasting(Samples sound, double seconds) {
  sound.resize(samples_in(seconds));
  return sound;
}

Samples sped(const Samples& sound, double ratio) {
  Samples out(std::size_t(double(sound.size()) / ratio));
  // A windowed sinc over 16 samples a side; when speeding up, its band narrows so that nothing folds back.
  const double band = std::min(1.0, 1.0 / ratio);
  const int reach = int(16.0 / band);
  for (std::size_t i = 0; i < out.size(); i++) {
    const double at = double(i) * ratio;
    const long middle = long(at);
    double sum = 0;
    for (long k = std::max(0L, middle - reach + 1); k <= std::min(long(sound.size()) - 1, middle + reach);
         k++) {
      const double d = at - double(k);
      const double x = TURN / 2 * d * band;
      const double window = 0.5 + 0.5 * std::cos(TURN / 2 * d / reach);
      sum += sound[std::size_t(k)] * band * window * (std::abs(x) < 1e-9 ? 1.0 : std::sin(x) / x);
    }
    out[i] = float(sum);
  }
  return out;
}

Samples looped(const Samples& sound, double seam) {
  const std::size_t blend = samples_in(seam), length = sound.size() - blend;
  Samples out(sound.begin(), sound.begin() + long(length));
  for (std::size_t i = 0; i < blend; i++) {
    const double t = double(i) / double(blend) * TURN / 4;  // equal power: the two parts are unrelated
    out[i] = float(sound[i] * std::sin(t) + sound[length + i] * std::cos(t));
  }
  return out;
}

double peak_of(const Samples& sound) {
  double peak = 0;
  for (float s : sound) peak = std::max(peak, double(std::abs(s)));
  return peak;
}

}  // namespace zrv::assets
