#include "assets/sound/filters.h"
#include "assets/sound/recipes.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

// Small stones and splinters that come down: more at first, then single ones.
Samples debris(double seconds, int pieces, unsigned seed) {
  Samples out = silence(seconds);
  Dice dice(seed);
  for (int i = 0; i < pieces; i++) {
    const double when = dice.next() * dice.next() * (seconds - 0.1);
    const Samples chip = decaying(white_noise(0.05, seed + 100 + unsigned(i)), dice.between(0.01, 0.05));
    mix(out, band_pass(chip, dice.between(900, 5200), 2.5), when,
        dice.between(0.1, 0.6) * (1 - 0.6 * when / seconds));
  }
  return out;
}

// The sound, wavering slowly between 1 - depth and 1.
Samples unsteady(Samples sound, double hz, double depth, unsigned seed) {
  const Samples wave = low_pass(white_noise(seconds_of(sound), seed), hz);
  const double peak = peak_of(wave);
  for (std::size_t i = 0; i < sound.size(); i++) sound[i] *= float(1 - depth * (0.5 + 0.5 * wave[i] / peak));
  return sound;
}

}  // namespace

Samples explosion(unsigned take) {
  const unsigned seed = 100 * take;
  Dice dice(seed);
  const double size = dice.between(0.9, 1.1);
  // The fire that rolls out, and the push in the chest, which has no pitch.
  Samples out = silence(3.2);
  mix(out, decaying(low_pass(white_noise(2.6, seed + 1), {5200, 160 * size, 0.9}), 1.9), 0.002, 1.3);
  mix(out, decaying(band_pass(white_noise(1.8, seed + 2), {520 * size, 150, 0.8}, 0.6), 1.5), 0.004, 6.0);
  mix(out, decaying(low_pass(white_noise(2.4, seed + 3), {190, 60, 0.8}), 2.2), 0.001, 22.0);
  out = high_shelf(saturated(scaled(std::move(out), 0.4), 2.2), 2200, -9);
  // Before all of it comes the shock: one swing of pressure, and a crack.
  mix(out, rendered(0.012, [](double t) { return std::sin(TURN * t / 0.012) * (1 - t / 0.012); }), 0, 2.2);
  mix(out, decaying(white_noise(0.08, seed + 4), 0.06), 0, 1.5);
  const Samples rumble = unsteady(low_pass(pink_noise(3.2, seed + 5), {700, 110, 2.0}), 9, 0.7, seed + 6);
  mix(out, decaying(faded(rumble, 0.08, 0.6), 3.6), 0.05, 2.4);
  mix(out, debris(2.2, 70, seed + 7), 0.28, 0.5);
  mix(out, echo_of(high_pass(out, 70), {.nearest = 16, .tail = 1.8, .bright = 1800}), 0, 0.45);
  return faded(lasting(high_pass(std::move(out), 24), 3.8), 0, 0.9);
}

Samples rocket_launch() {
  // The charge throws the rocket out, then its motor lights and goes away down the street.
  Samples out = silence(1.5);
  mix(out, saturated(decaying(low_pass(white_noise(0.3, 11), {5000, 300, 0.12}), 0.25), 3), 0, 0.9);
  mix(out, decaying(sine(0.3, {120, 45, 0.1}), 0.25), 0, 0.9);
  Samples motor = band_pass(white_noise(1.35, 12), {500, 2400, 0.25}, 0.7);
  mix(motor, low_pass(unsteady(white_noise(1.35, 13), 60, 0.8, 14), {900, 350, 1.2}), 0, 1.2);
  motor = rendered(1.35, [&, i = std::size_t{0}](double t) mutable {
    return motor[i++] * std::min(1.0, t / 0.09) * std::exp(-2.6 * std::max(0.0, t - 0.2)) *
           std::min(1.0, (1.35 - t) / 0.5);
  });
  mix(out, saturated(std::move(motor), 2), 0.06, 0.95);
  mix(out, echo_of(high_pass(out, 100), {.nearest = 12, .tail = 0.9, .bright = 2800}), 0, 0.35);
  return faded(lasting(std::move(out), 1.9), 0, 0.5);
}

Samples mg_overheat() {
  // Steam off a hot barrel, and the metal ticking as it cools.
  constexpr Mode TICK[] = {{3100, 1, 0.05}, {4870, 0.7, 0.04}, {7300, 0.4, 0.02}};
  Samples hiss = band_pass(unsteady(white_noise(1.3, 21), 26, 0.55, 22), {5200, 2900, 1.1}, 0.6);
  mix(hiss, high_pass(white_noise(1.3, 23), 6000), 0, 0.25);
  hiss = rendered(1.3, [&, i = std::size_t{0}](double t) mutable {
    return hiss[i++] * std::min(1.0, t / 0.04) * std::exp(-2.4 * t);
  });
  Samples out = faded(std::move(hiss), 0, 0.25);
  Dice dice(24);
  for (double t = 0.12; t < 1.1; t += dice.between(0.07, 0.2))
    mix(out, struck(TICK, dice.between(0.8, 1.3)), t, 0.16);
  return out;
}

Samples impact_concrete(unsigned take) {
  // The crack of the stone, the wall behind it, and what crumbles off.
  const unsigned seed = 1000 + 100 * take;
  Dice dice(seed);
  const double size = dice.between(0.8, 1.25);
  Samples out = silence(0.45);
  mix(out, decaying(white_noise(0.012, seed + 1), 0.008), 0, 1.0);
  mix(out, decaying(band_pass(white_noise(0.14, seed + 2), {3400 * size, 900 * size, 0.05}, 0.7), 0.1), 0,
      2.4);
  mix(out, decaying(band_pass(white_noise(0.12, seed + 3), 330 * size, 0.7), 0.08), 0, 1.6);
  mix(out, debris(0.42, 22, seed + 4), 0.025, 0.5);
  return faded(saturated(std::move(out), 1.6), 0, 0.08);
}

}  // namespace zrv::assets
