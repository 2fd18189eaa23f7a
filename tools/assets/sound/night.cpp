// The street at night, after rain: the hum of the city, tyres on wet asphalt far off, drops from the fire
// escapes, one siren. Everything is laid around the loop, so it has no start.
#include "assets/sound/filters.h"
#include "assets/sound/recipes.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

constexpr double LENGTH = 64;  // so long that nobody waits for the siren

Samples wash(double hz, double q, unsigned seed) {
  return looped(band_pass(pink_noise(LENGTH + 3, seed), hz, q), 3);
}

Samples passing_car(double seconds, unsigned seed) {
  Samples tyres = band_pass(white_noise(seconds, seed), {900, 1500, seconds / 2}, 0.5);
  mix(tyres, low_pass(pink_noise(seconds, seed + 1), 240), 0, 1.5);
  for (std::size_t i = 0; i < tyres.size(); i++) {
    const double x = 2 * double(i) / double(tyres.size()) - 1;
    tyres[i] *= float(std::pow(std::cos(TURN / 4 * x), 3));
  }
  return low_pass(std::move(tyres), 2200);
}

Samples far_siren() {
  double phase = 0;
  Samples wail = rendered(9, [&](double t) {
    const double hz = 620 + 260 * (0.5 - 0.5 * std::cos(TURN * t / 3.1));
    phase += hz / RATE;
    return (std::sin(TURN * phase) + 0.3 * std::sin(2 * TURN * phase)) * std::sin(TURN / 2 * t / 9);
  });
  const Samples street = echo_of(wail, {.nearest = 40, .tail = 2.6, .bright = 900}, 7);
  return low_pass(street, 1100);
}

Samples drop(double pitch) {
  return faded(decaying(sine(0.06, {1300 * pitch, 2100 * pitch, 0.03}), 0.035), 0.001, 0.01);
}

}  // namespace

std::vector<Samples> ambient_night() {
  std::vector<Samples> sides;
  for (unsigned side = 0; side < 2; side++) {
    Samples loop = scaled(wash(130, 0.5, 501 + side), 1.6);
    mix_around(loop, wash(420, 0.4, 511 + side), 0, 0.35);
    mix_around(loop, wash(2600, 0.5, 521 + side), 0, 0.13);
    sides.push_back(std::move(loop));
  }
  const auto place = [&](const Samples& part, double at, double level, double pan) {
    mix_around(sides[0], part, at, level * std::cos(TURN / 4 * pan));
    mix_around(sides[1], part, at, level * std::sin(TURN / 4 * pan));
  };
  Dice dice(531);
  constexpr struct {
    double at, seconds, pan;
  } CARS[] = {{3, 7, 0.1}, {14, 5, 0.9}, {21, 8, 0.3}, {38, 9, 0.7}, {42, 6, 0.2}, {55, 7, 0.85}};
  for (const auto& car : CARS) place(passing_car(car.seconds, 541 + unsigned(car.at)), car.at, 2.4, car.pan);
  place(far_siren(), 27, 0.5, 0.75);
  for (double t = 0.4; t < LENGTH; t += dice.between(0.25, 1.5))
    place(drop(dice.between(0.7, 1.5)), t, dice.between(0.03, 0.15), dice.next());
  return sides;
}

}  // namespace zrv::assets
