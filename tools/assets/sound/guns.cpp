// Gunfire: the crack of the bullet, the blast of the powder, the push behind both, the gun's own works,
// and the street that answers.
#include "assets/sound/filters.h"
#include "assets/sound/loudness.h"
#include "assets/sound/recipes.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

struct Gun {
  double crack;            // level of the first two milliseconds
  double snap, snap_hz;    // the sharp edge that small speakers still carry
  Glide blast;             // how far up the powder noise reaches, and how fast it closes
  double seconds;          // of the blast
  double punch, punch_hz;  // the band that gives the gun its size
  double thump;
  Glide thump_hz;
  double drive;
  double works, works_pitch;  // bolt and slide
};

// clang-format off
//                          crack snap hz    blast                secs   punch hz    thump hz              drive works pitch
constexpr Gun RIFLE{         1.1, 2.2, 1500, {7500, 1300, 0.06},  0.20,  3.8,  430,  9.0,  {185, 70, 0.06}, 3.2,  0.10, 1.0};
constexpr Gun SIDEARM{       1.2, 2.5, 2300, {10000, 2000, 0.03}, 0.115, 3.2,  800,  7.5,  {230, 95, 0.05}, 2.8,  0.16, 1.35};
constexpr Gun SHOTGUN{       0.8, 1.6, 1000, {5500, 650, 0.12},   0.34,  4.6,  290,  18.0, {135, 48, 0.10}, 3.8,  0.05, 0.7};
constexpr Gun SAWED{         0.9, 1.8, 1200, {6500, 850, 0.09},   0.25,  4.2,  360,  11.0, {150, 58, 0.08}, 3.6,  0.08, 0.8};
constexpr Gun HEAVY{         1.1, 2.0, 1200, {6500, 900, 0.045},  0.085, 4.2,  300,  14.0, {165, 75, 0.05}, 3.4,  0.24, 0.75};
constexpr Gun BELT{          1.1, 2.2, 1900, {8500, 1500, 0.035}, 0.070, 3.4,  620,  6.5,  {210, 100, 0.04}, 3.0, 0.28, 1.1};
constexpr Gun MACHINE_PISTOL{1.0, 2.0, 2300, {9000, 1800, 0.03},  0.070, 3.0,  800,  5.5,  {240, 115, 0.04}, 2.8, 0.14, 1.25};
// clang-format on

constexpr Mode BOLT[] = {
    {1450, 0.8, 0.05}, {2380, 1.0, 0.06}, {3720, 0.7, 0.045}, {5150, 0.5, 0.03}, {760, 0.5, 0.03}};

// The gun alone, without the street. No two seeds fire quite alike.
Samples shot(const Gun& gun, unsigned seed) {
  const double length = gun.seconds * 1.6 + 0.05;
  Dice dice(seed);
  const double pitch = dice.between(0.96, 1.05);
  const auto about = [&dice](double level) { return level * dice.between(0.8, 1.25); };
  Samples out = silence(length);
  // One swing of pressure as the bullet leaves, then its hiss.
  mix(out, rendered(0.0009, [](double t) { return std::sin(TURN * t / 0.0009); }), 0, gun.crack * 1.4);
  mix(out, high_pass(decaying(white_noise(0.02, seed + 1), 0.014), 2200), 0.0002, gun.crack * 0.7);
  mix(out, decaying(band_pass(white_noise(length, seed + 2), gun.snap_hz * pitch, 0.7), gun.seconds * 0.45),
      0.0004, about(gun.snap));
  const Glide closing{gun.blast.from * pitch, gun.blast.to * pitch, gun.blast.seconds};
  mix(out, decaying(low_pass(white_noise(length, seed + 3), closing), gun.seconds), 0.0006, 1.2);
  mix(out, decaying(band_pass(white_noise(length, seed + 4), gun.punch_hz * pitch, 0.6), gun.seconds * 0.9),
      0.0008, about(gun.punch));
  // Air that is pushed has no pitch: a sliding tone here would be a toy's.
  mix(out, decaying(band_pass(white_noise(length, seed + 5), gun.thump_hz, 0.6), gun.seconds), 0.0005,
      gun.thump);
  out = saturated(std::move(out), gun.drive);
  mix(out, struck(BOLT, gun.works_pitch * pitch), 0.028, gun.works);
  mix(out, struck(BOLT, gun.works_pitch * 1.18 * pitch), 0.051, gun.works * 0.7);
  // Thousands of shots a match: less of what the ear tires of.
  return peak_eq(std::move(out), 4400, -7, 0.9);
}

// A bang comes back from everywhere at once: noise that dies away, what is high first.
Samples roll(const Street& street, unsigned seed) {
  constexpr struct {
    double hz, level, lasts;
  } BANDS[] = {{170, 1, 1}, {420, 1, 1}, {1000, 0.7, 0.85}, {2300, 0.35, 0.6}, {4800, 0.2, 0.35}};
  Samples out;
  for (const auto& band : BANDS) {
    const double level = band.level * std::min(1.0, street.bright / band.hz);
    mix(out, decaying(band_pass(white_noise(street.tail, seed++), band.hz, 0.7), street.tail * band.lasts), 0,
        level);
  }
  return faded(std::move(out), 0.02, street.tail * 0.3);
}

constexpr unsigned SEEDS = 20;  // that one shot in a street uses

Samples fired(const Gun& gun, double echo, const Street& street, unsigned seed) {
  Samples out = shot(gun, seed);
  const Samples answers = answers_of(high_pass(out, 90), street);
  mix(out, answers, 0, echo * 0.6);
  mix(out, roll(street, seed + SEEDS / 2), 0.012, echo);
  return high_pass(std::move(out), 32);
}

// Fifteen shots a second. Who plays it starts it again at the first shot in its last quarter second and
// stops it soon after the last one, so the beat has to run on across the restart: the quarter begins half
// a beat before a shot.
Samples burst(const Gun& gun, double echo, unsigned seed) {
  constexpr double BEAT = 1.0 / 15;
  constexpr double LENGTH = 36 * BEAT + 0.25 - BEAT / 2;
  constexpr Street STREET{.nearest = 8, .tail = 0.5, .bright = 3000};
  Samples out = silence(LENGTH);
  Dice dice(seed);
  for (unsigned i = 0; i * BEAT < LENGTH; i++)
    mix(out, fired(gun, echo, STREET, seed + i * SEEDS), i * BEAT, dice.between(0.9, 1));
  return faded(lasting(compressed(std::move(out), -9, 3, 0.002, 0.05), LENGTH), 0, 0.03);
}

}  // namespace

Samples rifle(unsigned take) {
  return fired(RIFLE, 0.45, {.nearest = 11, .tail = 1.2, .bright = 3800}, 1000 + take * SEEDS);
}
Samples sidearm(unsigned take) {
  return fired(SIDEARM, 0.5, {.nearest = 8, .tail = 1.1, .bright = 4600}, 2000 + take * SEEDS);
}
Samples close_gun() {
  return fired(SAWED, 0.65, {.nearest = 10, .tail = 1.5, .bright = 3000}, 3000);
}
Samples shotgun_blast(unsigned take) {
  return fired(SHOTGUN, 0.8, {.nearest = 13, .tail = 1.9, .bright = 2600}, 4000 + take * SEEDS);
}
Samples mounted_mg_fire() {
  return burst(HEAVY, 0.35, 5000);
}
Samples belt_mg_fire() {
  return burst(BELT, 0.28, 6000);
}

Samples driveby_burst() {
  constexpr Street STREET{.nearest = 9, .tail = 0.6, .bright = 3500};
  Samples out;
  for (unsigned i = 0; i < 4; i++)
    mix(out, fired(MACHINE_PISTOL, 0.35, STREET, 7000 + i * SEEDS), 0.078 * i, 1 - 0.05 * i);
  return out;
}

}  // namespace zrv::assets
