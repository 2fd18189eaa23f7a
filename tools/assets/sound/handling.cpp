// Metal, cloth and rubber in hands and under feet: short noises around objects that ring.
#include "assets/sound/filters.h"
#include "assets/sound/recipes.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

// clang-format off
constexpr Mode SMALL_STEEL[] = {{2150, 0.5, 0.06}, {3480, 0.9, 0.09}, {5230, 1.0, 0.08}, {7900, 0.8, 0.06}, {11300, 0.5, 0.035}};
constexpr Mode MAGAZINE[] = {{410, 0.6, 0.05}, {980, 0.8, 0.06}, {1730, 0.8, 0.06}, {2890, 0.8, 0.055}, {4400, 0.7, 0.045}, {6350, 0.5, 0.03}};
constexpr Mode HEAVY_STEEL[] = {{148, 1.0, 0.20}, {333, 0.8, 0.24}, {612, 0.7, 0.20}, {1130, 0.5, 0.16}, {1985, 0.35, 0.11}, {3270, 0.2, 0.07}};
constexpr Mode BRASS[] = {{3250, 0.8, 0.10}, {5410, 1.0, 0.12}, {8320, 0.7, 0.08}, {11900, 0.35, 0.05}, {1980, 0.2, 0.04}};
constexpr Mode SHOTSHELL[] = {{870, 0.8, 0.025}, {1650, 1.0, 0.03}, {3900, 0.5, 0.06}, {6100, 0.4, 0.05}};
constexpr Mode RING[] = {{4150, 0.8, 0.16}, {6720, 1.0, 0.14}, {9380, 0.6, 0.1}, {2470, 0.3, 0.05}};
constexpr Mode PLATE[] = {{210, 1.0, 0.10}, {560, 0.8, 0.08}, {1220, 0.6, 0.06}, {2650, 0.3, 0.03}};
// clang-format on

// A rub between two surfaces, rising and falling within `seconds`.
Samples scrape(double seconds, Glide hz, double q, unsigned seed) {
  Samples out = band_pass(white_noise(seconds, seed), hz, q);
  for (std::size_t i = 0; i < out.size(); i++)
    out[i] *= float(std::pow(std::sin(TURN / 2 * double(i) / double(out.size())), 0.8));
  return out;
}

Samples click(unsigned seed, double hz = 3000) {
  return band_pass(decaying(white_noise(0.012, seed), 0.008), hz, 0.7);
}

// Hooks of a strap or pocket giving way one after the other.
Samples ripping(double seconds, unsigned seed) {
  Samples out = silence(seconds);
  Dice dice(seed);
  for (double t = 0; t < seconds - 0.01; t += dice.between(0.002, 0.007))
    mix(out, click(seed + unsigned(t * 1e5), dice.between(1800, 5200)), t, dice.between(0.3, 1));
  return lasting(std::move(out), seconds);
}

// A part of a shoe meets the ground. All of it is noise: what slides or rings would be a drum.
Samples tread(Dice& dice, unsigned seed) {
  constexpr struct {
    double lowest, highest, level, lasts;
  } PARTS[] = {
      {95, 150, 4.7, 0.08}, {280, 520, 3.2, 0.06}, {900, 1900, 1.4, 0.035}};  // the last tells where it is
  Samples out;
  for (const auto& part : PARTS) {
    const double hz = dice.between(part.lowest, part.highest);
    mix(out, decaying(band_pass(white_noise(0.1, seed++), hz, 0.75), part.lasts), 0,
        part.level * dice.between(0.75, 1.3));
  }
  return out;
}

}  // namespace

Samples grenade_pin() {
  Samples out = silence(0.3);
  mix(out, scrape(0.05, {2500, 5200, 0.05}, 1.5, 1), 0, 0.5);
  mix(out, struck(SMALL_STEEL, 1.2), 0.045, 0.5);
  mix(out, struck(RING), 0.055, 0.35);
  mix(out, struck(RING, 1.07), 0.115, 0.15);
  return faded(std::move(out), 0, 0.03);
}

Samples grenade_throw() {
  Samples out = scrape(0.3, {420, 1500, 0.2}, 1.1, 3);
  mix(out, scrape(0.12, 2600, 0.8, 4), 0.02, 0.25);  // the sleeve
  mix(out, struck(SMALL_STEEL, 0.9), 0.1, 0.05);     // the lever flies off
  return out;
}

Samples turret_mount() {
  Samples out = silence(0.55);
  mix(out, scrape(0.11, {500, 900, 0.1}, 1.2, 5), 0, 0.6);
  mix(out, struck(HEAVY_STEEL, 1, 0.0002), 0.09, 0.5);
  mix(out, decaying(sine(0.1, {120, 70, 0.06}), 0.09), 0.09, 0.7);
  mix(out, click(6), 0.09, 0.7);
  mix(out, struck(HEAVY_STEEL, 1.6), 0.26, 0.28);
  mix(out, struck(MAGAZINE, 1.3), 0.262, 0.3);
  mix(out, click(7, 4200), 0.26, 0.5);
  return faded(std::move(out), 0, 0.06);
}

Samples armor_pickup() {
  Samples out = silence(0.55);
  mix(out, ripping(0.13, 8), 0, 0.7);
  mix(out, struck(PLATE, 1, 0.0008), 0.16, 0.8);
  mix(out, decaying(sine(0.12, {150, 85, 0.05}), 0.1), 0.16, 0.7);
  mix(out, scrape(0.18, {900, 1800, 0.15}, 0.7, 9), 0.2, 0.3);
  mix(out, struck(PLATE, 1.35, 0.0006), 0.34, 0.45);
  mix(out, click(10, 3600), 0.34, 0.5);
  return faded(std::move(out), 0, 0.05);
}

Samples armor_break() {
  // A ceramic plate gives way: one blow, then shards.
  constexpr Mode SHARD[] = {{2300, 0.8, 0.07}, {3870, 1.0, 0.08}, {6150, 0.7, 0.06}, {9100, 0.4, 0.03}};
  Samples out = silence(0.75);
  mix(out, decaying(white_noise(0.05, 11), 0.03), 0, 1.0);
  mix(out, decaying(band_pass(white_noise(0.2, 12), {1800, 500, 0.1}, 0.8), 0.14), 0, 2.0);
  mix(out, struck(PLATE, 0.8, 0.0005), 0, 0.8);
  Dice dice(13);
  for (int i = 0; i < 15; i++) {
    const double when = 0.01 + 0.5 * dice.next() * dice.next();
    mix(out, struck(SHARD, dice.between(0.7, 1.5)), when, 0.3 * dice.between(0.3, 1) * (1 - when));
  }
  return faded(saturated(std::move(out), 1.4), 0, 0.08);
}

Samples hit_taken() {
  // A hit is felt more than heard: a blow through cloth.
  Samples out = decaying(sine(0.09, {210, 90, 0.04}), 0.08);
  mix(out, decaying(band_pass(white_noise(0.09, 27), {1100, 380, 0.05}, 0.7), 0.07), 0, 5.0);
  mix(out, click(28, 1700), 0, 1.4);
  return faded(high_pass(saturated(std::move(out), 1.4), 80), 0, 0.03);
}

// Springs and catches strike thin steel: a snap far up, then the body that it shakes.
Samples reload_out() {
  Samples out = silence(0.28);
  mix(out, click(14, 4600), 0, 1.0);
  mix(out, struck(SMALL_STEEL, 0.8), 0, 0.4);
  mix(out, scrape(0.12, {1900, 3800, 0.1}, 1.1, 15), 0.03, 0.5);
  mix(out, struck(MAGAZINE, 1.1), 0.14, 0.35);
  mix(out, click(22, 5200), 0.14, 0.5);
  return faded(std::move(out), 0, 0.04);
}

Samples reload_in() {
  Samples out = silence(0.3);
  mix(out, scrape(0.08, {3600, 2100, 0.08}, 1.1, 16), 0, 0.5);
  mix(out, struck(MAGAZINE, 0.9, 0.0001), 0.085, 0.7);
  mix(out, decaying(sine(0.06, {190, 110, 0.04}), 0.05), 0.085, 0.45);
  mix(out, click(17, 4800), 0.085, 1.4);
  mix(out, struck(SMALL_STEEL, 1.1), 0.118, 0.4);
  mix(out, click(23, 6500), 0.118, 0.7);
  return faded(std::move(out), 0, 0.04);
}

Samples reload_charge() {
  Samples out = silence(0.4);
  mix(out, scrape(0.09, {2300, 4600, 0.08}, 1.2, 18), 0, 0.6);
  mix(out, struck(SMALL_STEEL, 0.75), 0.095, 0.6);
  mix(out, click(19, 5400), 0.095, 0.9);
  mix(out, scrape(0.05, {4800, 2600, 0.05}, 1.2, 20), 0.16, 0.7);
  mix(out, struck(MAGAZINE, 1.25, 0.00008), 0.205, 0.7);
  mix(out, struck(SMALL_STEEL, 0.95), 0.205, 0.6);
  mix(out, click(21, 4400), 0.205, 1.4);
  return faded(std::move(out), 0, 0.05);
}

Samples reload() {
  Samples out;
  mix(out, reload_out(), 0, 0.8);
  mix(out, reload_in(), 0.42);
  mix(out, reload_charge(), 0.82, 0.9);
  return out;
}

Samples shell() {
  Samples out = silence(0.4);
  mix(out, struck(SHOTSHELL, 1), 0, 0.8);
  mix(out, struck(SHOTSHELL, 1.12), 0.12, 0.4);
  mix(out, struck(SHOTSHELL, 1.05), 0.19, 0.22);
  mix(out, scrape(0.12, 2100, 1, 22), 0.21, 0.06);
  return faded(std::move(out), 0, 0.05);
}

Samples shell_casings() {
  Samples out = silence(0.5);
  constexpr struct {
    double at, pitch, level;
  } HITS[] = {{0, 1, 0.8}, {0.13, 1.09, 0.45}, {0.21, 0.95, 0.28}, {0.26, 1.13, 0.16}, {0.29, 1.02, 0.1}};
  for (const auto& hit : HITS) mix(out, struck(BRASS, hit.pitch, 0.00003), hit.at, hit.level);
  return faded(std::move(out), 0, 0.05);
}

Samples footstep(unsigned take) {
  // The heel, then the sole, and wet grit that gives way under both.
  Dice dice(20 + take);
  const unsigned seed = 1000 + 100 * take;
  const double sole = dice.between(0.055, 0.085);
  Samples out = silence(0.26);
  mix(out, tread(dice, seed));
  mix(out, tread(dice, seed + 10), sole, 0.7);
  for (unsigned i = 0; i < 9; i++) {
    const double when = dice.between(0.003, sole + 0.08), hz = dice.between(1300, 4200);
    mix(out, click(seed + 20 + i, hz), when, dice.between(0.06, 0.22));
  }
  return faded(saturated(std::move(out), 2.2), 0, 0.05);
}

}  // namespace zrv::assets
