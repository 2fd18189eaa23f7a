#include "assets/heroes/announcements.h"

#include <initializer_list>

#include "assets/sound/filters.h"
#include "assets/sound/instruments.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

// Every call ends on its own two notes, so that one learns them.
Samples signed_off(Samples call, double at, int first, int second) {
  mix(call, brass(first, 0.16), at, 0.8);
  mix(call, brass(second, 0.55), at + 0.17, 0.9);
  mix(call, low_bass(second - 24, 0.6), at + 0.17, 0.8);
  mix(call, echo_of(high_pass(call, 200), {.nearest = 12, .tail = 0.9}), 0, 0.35);
  return faded(std::move(call), 0.002, 0.25);
}

}  // namespace

Samples ashline_call() {
  Samples call = faded(band_pass(white_noise(0.8, 11), {500, 3200, 0.7}, 1.4), 0.05, 0.3);
  mix(call, scaled(faded(sine(0.7, {420, 1500, 0.65}), 0.05, 0.1), 0.35));
  mix(call, decaying(low_pass(white_noise(0.6, 12), 1800), 0.4), 0.68, 1.2);
  return signed_off(std::move(call), 0.70, 64, 71);
}

Samples brickline_call() {
  const std::initializer_list<Mode> iron{
      {410, 1, 0.5}, {1130, 0.7, 0.4}, {2210, 0.5, 0.25}, {3640, 0.35, 0.15}};
  Samples call;
  for (const double at : {0.0, 0.26, 0.52}) {
    mix(call, struck(iron, 1, 0.0004), at, 0.9);
    mix(call, kick(), at, 0.9);
  }
  return signed_off(std::move(call), 0.78, 57, 62);
}

Samples mural_call() {
  const std::initializer_list<Mode> ball{{2900, 1, 0.04}, {5200, 0.6, 0.03}};
  Samples call;
  for (int i = 0; i < 6; ++i) mix(call, struck(ball, 1 + 0.04 * (i % 3), 0.0001), 0.075 * i, 0.7);
  mix(call, faded(high_pass(white_noise(0.42, 21), 2600), 0.02, 0.08), 0.48, 0.5);
  return signed_off(std::move(call), 0.86, 67, 72);
}

Samples nightshift_call() {
  Samples call = scaled(faded(low_pass(saw(0.45, {330, 660, 0.4}), 1800), 0.03, 0.03), 0.5);
  mix(call, scaled(faded(low_pass(saw(0.35, {660, 250, 0.35}), 1500), 0.01, 0.08), 0.5), 0.44);
  return signed_off(std::move(call), 0.80, 62, 57);
}

Samples switchyard_call() {
  Samples call = scaled(faded(saturated(saw(0.6, 100), 3), 0.01, 0.05), 0.3);
  Dice dice(31);
  for (double at = 0; at < 0.6; at += dice.between(0.02, 0.07))
    mix(call, decaying(high_pass(white_noise(0.03, 32), 1500), 0.02), at, dice.between(0.4, 1));
  return signed_off(std::move(call), 0.62, 69, 76);
}

Samples undertow_call() {
  Samples call = faded(low_pass(white_noise(1.0, 41), {300, 4200, 0.5}), 0.08, 0.5);
  mix(call, scaled(faded(sine(0.6, {70, 180, 0.5}), 0.02, 0.1), 0.8));
  return signed_off(std::move(call), 0.66, 60, 65);
}

}  // namespace zrv::assets
