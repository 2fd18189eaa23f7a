#include "assets/sound/instruments.h"

#include "assets/sound/filters.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

// A sine whose phase another sine shakes; the shaking dies away in `settle` seconds.
Samples shaken(int note, double seconds, double ratio, double depth, double settle) {
  const double hz = pitch_of(note);
  return rendered(seconds, [=](double t) {
    return std::sin(TURN * hz * t + depth * std::exp(-t / settle) * std::sin(TURN * hz * ratio * t));
  });
}

}  // namespace

Samples bell(int note, double seconds) {
  Samples out = shaken(note, seconds, 3.5, 1.6, 0.07);
  mix(out, shaken(note + 12, seconds, 1.0, 0.4, 0.2), 0, 0.25);
  return faded(decaying(std::move(out), seconds * 1.15), 0.001, 0.02);
}

Samples keys(int note, double seconds) {
  Samples out = shaken(note, seconds, 1.0, 0.9, 0.5);
  mix(out, decaying(shaken(note, seconds, 14.0, 0.5, 0.05), seconds * 0.5), 0, 0.25);
  return faded(decaying(std::move(out), seconds * 1.8), 0.002, 0.08);
}

Samples brass(int note, double seconds) {
  const double hz = pitch_of(note);
  Samples out = saw(seconds, hz * 0.997);
  mix(out, saw(seconds, hz * 1.004), 0, 0.9);
  mix(out, saw(seconds, hz * 0.5), 0, 0.4);
  out = low_pass(std::move(out), {hz * 1.5, hz * 6, 0.06}, 0.9);
  return faded(decaying(std::move(out), seconds * 2.2), 0.012, 0.07);
}

Samples pad(int note, double seconds) {
  const double hz = pitch_of(note), length = seconds + 1.2;
  Samples out = saw(length, hz * 0.996);
  mix(out, saw(length, hz * 1.0037));
  mix(out, saw(length, hz * 1.0011));
  return faded(low_pass(low_pass(std::move(out), 850), 1600), seconds * 0.35, 1.2);
}

Samples low_bass(int note, double seconds) {
  const double hz = pitch_of(note);
  Samples out = sine(seconds, {hz * 1.9, hz, 0.035});
  return faded(decaying(saturated(std::move(out), 1.9), seconds * 1.9), 0.002, 0.04);
}

Samples pluck_bass(int note, double seconds) {
  const double hz = pitch_of(note);
  Samples out = saw(seconds, hz);
  mix(out, square(seconds, hz * 1.003, 0.4), 0, 0.6);
  out = low_pass(std::move(out), {1500, 240, 0.16}, 1.6);
  mix(out, sine(seconds, hz), 0, 0.6);
  return faded(decaying(std::move(out), seconds * 2.2), 0.002, 0.03);
}

Samples whistle(int from, int note, double seconds) {
  const double start = pitch_of(from), end = pitch_of(note);
  double phase = 0;
  Samples out = rendered(seconds, [&](double t) {
    const double slide = Glide(start, end, 0.09).at(t);
    const double shake = 1 + 0.008 * std::min(1.0, t / 0.35) * std::sin(TURN * 5.4 * t);
    phase += slide * shake / RATE;
    return std::sin(TURN * phase) + 0.18 * std::sin(2 * TURN * phase) + 0.1 * std::sin(3 * TURN * phase);
  });
  return faded(std::move(out), 0.015, 0.06);
}

Samples kick() {
  Samples out = decaying(sine(0.34, {170, 47, 0.07}), 0.36);
  mix(out, decaying(low_pass(white_noise(0.012, 201), 4000), 0.008), 0, 0.5);
  return faded(saturated(std::move(out), 1.6), 0, 0.03);
}

Samples snare() {
  Samples out = decaying(high_pass(white_noise(0.22, 203), 1400), 0.19);
  mix(out, decaying(sine(0.12, {250, 180, 0.03}), 0.1), 0, 0.8);
  return faded(saturated(std::move(out), 1.5), 0, 0.02);
}

Samples clap() {
  Samples out = silence(0.28);
  for (double at : {0.0, 0.011, 0.023})
    mix(out, decaying(band_pass(white_noise(0.03, 205 + unsigned(at * 1000)), 1250, 0.9), 0.02), at, 1.5);
  mix(out, decaying(band_pass(white_noise(0.24, 207), 1400, 0.8), 0.2), 0.032, 1.4);
  return faded(std::move(out), 0, 0.02);
}

Samples hat(double seconds) {
  constexpr double METAL[] = {2 * 205.3, 2 * 304.4, 2 * 369.6, 2 * 522.7, 2 * 800, 2 * 540.0};
  Samples out = scaled(white_noise(seconds, 209), 0.7);
  for (double hz : METAL) mix(out, square(seconds, hz * 4.1), 0, 0.16);
  return faded(decaying(high_pass(std::move(out), 7200), seconds), 0, seconds * 0.2);
}

}  // namespace zrv::assets
