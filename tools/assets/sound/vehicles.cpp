// A big old eight-cylinder: each firing is a pop in the exhaust, and the two banks fire unevenly, which is
// what makes it burble.
#include "assets/sound/filters.h"
#include "assets/sound/recipes.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

Samples pop(double size, unsigned seed) {
  constexpr Mode PIPE[] = {
      {58, 1.0, 0.11}, {97, 0.9, 0.09}, {171, 0.6, 0.06}, {290, 0.35, 0.04}, {520, 0.15, 0.025}};
  Samples out = struck(PIPE, size, 0.0015);
  mix(out, decaying(low_pass(white_noise(0.05, seed), 900), 0.035), 0, 0.5);
  return out;
}

constexpr double FIRINGS[] = {0, 0.125, 0.25, 0.375, 0.5, 0.625, 0.75, 0.875};
constexpr double LOUDER[] = {1, 0.45, 0.9, 1, 0.45, 0.95, 0.5, 0.4};  // the near bank's pops

// An engine that runs in whole cycles, so that the end meets the start.
Samples engine(int cycles, double seconds, double size, unsigned seed) {
  Samples loop = silence(seconds);
  Dice dice(seed);
  for (int cycle = 0; cycle < cycles; cycle++)
    for (int i = 0; i < 8; i++) {
      const double at = (cycle + FIRINGS[i] + dice.between(-0.006, 0.006) + 1) * seconds / cycles;
      mix_around(loop, pop(size * dice.between(0.97, 1.03), seed + unsigned(i)), std::fmod(at, seconds),
                 LOUDER[i] * dice.between(0.85, 1.1));
    }
  return loop;
}

// The engine through its exhaust: driven hard and rid of its pressure offset, with a rasp around 700 Hz, as a
// phone's speaker has nothing below 300. The filters run over the loop twice, so that they have settled when
// the part that is kept begins.
Samples around(Samples loop) {
  const std::size_t length = loop.size();
  loop = saturated(std::move(loop), 1.9);
  loop.insert(loop.end(), loop.begin(), loop.begin() + long(length));
  loop = low_shelf(high_shelf(std::move(loop), 300, 7), 200, -12);
  loop = high_pass(saturated(peak_eq(std::move(loop), 760, 15, 0.6), 1.5), 38);
  loop.erase(loop.begin(), loop.begin() + long(length));
  return loop;
}

Samples squeal(double seconds, Glide hz, unsigned seed) {
  // Rubber sticks and slips: a rough tone whose pitch never holds still.
  const Samples shake = low_pass(white_noise(seconds, seed), 28);
  const double peak = peak_of(shake);
  Samples out = silence(seconds);
  constexpr struct {
    double ratio, level;
  } PARTS[] = {{1, 1}, {1.503, 0.6}, {2.02, 0.5}, {3.04, 0.25}};
  for (const auto& part : PARTS) {
    double phase = 0;
    mix(out,
        rendered(seconds,
                 [&, i = std::size_t{0}](double t) mutable {
                   phase += hz.at(t) * part.ratio * (1 + 0.045 * shake[i++] / peak) / RATE;
                   return std::sin(TURN * phase + 0.8 * std::sin(TURN * phase));
                 }),
        0, part.level);
  }
  Samples grain = band_pass(white_noise(seconds, seed + 1), hz, 3);
  for (std::size_t i = 0; i < out.size(); i++) out[i] *= float(0.7 + 0.7 * std::abs(grain[i]));
  mix(out, band_pass(white_noise(seconds, seed + 2), {2600, 1500, seconds}, 0.7), 0, 0.22);
  return out;
}

}  // namespace

Samples car_engine() {
  return around(scaled(engine(14, 2.0, 1.0, 401), 0.5));
}

Samples car_cruise() {
  Samples out = around(scaled(engine(24, 2.0, 1.12, 411), 0.4));
  const Samples road = looped(band_pass(pink_noise(2.5, 412), 900, 0.5), 0.5);
  const Samples wet = looped(band_pass(white_noise(2.5, 413), 4200, 0.8), 0.5);
  mix(out, road, 0, 0.35);
  mix(out, wet, 0, 0.07);
  return out;
}

Samples tire_screech() {
  Samples out = squeal(1.1, {1180, 830, 1.1}, 421);
  out = rendered(1.1, [&, i = std::size_t{0}](double t) mutable {
    return out[i++] * std::min(1.0, t / 0.05) * (t < 0.75 ? 1.0 : std::exp(-9 * (t - 0.75)));
  });
  mix(out, echo_of(out, {.nearest = 9, .tail = 0.6, .bright = 3500}), 0, 0.25);
  return faded(high_pass(std::move(out), 250), 0, 0.2);
}

Samples car_arrive() {
  Samples out = silence(2.3);
  // The car rolls in on falling revs, brakes, and a door opens.
  Dice dice(431);
  double at = 0;
  for (int i = 0; at < 1.45; i++) {
    mix(out, pop(1.1, 432 + unsigned(i % 8)), at, LOUDER[i % 8] * 0.55 * (1 - 0.25 * at));
    at += Glide(0.0105, 0.021, 1.0).at(at) * dice.between(0.97, 1.03);
  }
  mix(out, faded(squeal(0.5, {900, 640, 0.5}, 433), 0.12, 0.18), 0.55, 0.16);
  mix(out, faded(band_pass(pink_noise(1.1, 434), {1300, 500, 1.1}, 0.6), 0.1, 0.5), 0, 0.5);
  constexpr Mode DOOR[] = {
      {92, 1, 0.14}, {187, 0.8, 0.1}, {415, 0.5, 0.06}, {1260, 0.25, 0.03}, {2700, 0.15, 0.02}};
  mix(out, struck(DOOR, 1.5, 0.0005), 1.45, 0.5);
  mix(out, struck(DOOR, 1.0, 0.001), 1.95, 1.0);
  mix(out, decaying(low_pass(white_noise(0.06, 435), 1400), 0.04), 1.95, 0.8);
  return faded(high_pass(saturated(std::move(out), 1.3), 35), 0.03, 0.15);
}

}  // namespace zrv::assets
