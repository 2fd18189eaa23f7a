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
constexpr Gun RIFLE{         1.3, 2.6, 1900, {9500, 1300, 0.06},  0.15,  2.6,  430,  0.55, {185, 70, 0.06}, 3.6,  0.10, 1.0};
constexpr Gun SIDEARM{       1.4, 2.9, 2700, {12000, 2000, 0.03}, 0.085, 2.2,  900,  0.70, {230, 95, 0.05}, 3.0,  0.16, 1.35};
constexpr Gun SHOTGUN{       1.0, 2.0, 1200, {7000, 650, 0.12},   0.30,  3.4,  290,  0.65, {135, 48, 0.10}, 4.4,  0.05, 0.7};
constexpr Gun SAWED{         1.1, 2.2, 1500, {8000, 850, 0.09},   0.21,  3.0,  360,  0.55, {150, 58, 0.08}, 4.2,  0.08, 0.8};
constexpr Gun HEAVY{         1.2, 2.2, 1400, {7500, 900, 0.045},  0.085, 3.0,  300,  0.70, {165, 75, 0.05}, 4.0,  0.24, 0.75};
constexpr Gun BELT{          1.2, 2.4, 2200, {9500, 1500, 0.035}, 0.070, 2.4,  620,  0.50, {210, 100, 0.04}, 3.4, 0.28, 1.1};
constexpr Gun MACHINE_PISTOL{1.1, 2.2, 2500, {10000, 1800, 0.03}, 0.070, 2.2,  800,  0.40, {240, 115, 0.04}, 3.2, 0.14, 1.25};
// clang-format on

constexpr Mode BOLT[] = {
    {1450, 0.8, 0.05}, {2380, 1.0, 0.06}, {3720, 0.7, 0.045}, {5150, 0.5, 0.03}, {760, 0.5, 0.03}};

// The gun alone, without the street. `vary` makes neighbouring shots of a burst differ.
Samples shot(const Gun& gun, unsigned seed, double vary = 1) {
  const double length = gun.seconds * 1.6 + 0.05;
  Samples out = silence(length);
  // One swing of pressure as the bullet leaves, then its hiss.
  mix(out, rendered(0.0009, [](double t) { return std::sin(TURN * t / 0.0009); }), 0, gun.crack * 1.4);
  mix(out, high_pass(decaying(white_noise(0.02, seed), 0.014), 2200), 0.0002, gun.crack);
  mix(out, decaying(band_pass(white_noise(length, seed + 3), gun.snap_hz * vary, 0.7), gun.seconds * 0.45),
      0.0004, gun.snap);
  const Glide closing{gun.blast.from * vary, gun.blast.to * vary, gun.blast.seconds};
  mix(out, decaying(low_pass(white_noise(length, seed + 1), closing), gun.seconds), 0.0006, 1.2);
  mix(out, decaying(band_pass(white_noise(length, seed + 2), gun.punch_hz * vary, 0.9), gun.seconds * 0.9),
      0.0008, gun.punch);
  mix(out, decaying(sine(gun.seconds * 1.2, gun.thump_hz, 0.1), gun.seconds), 0.0005, gun.thump);
  out = saturated(std::move(out), gun.drive);
  mix(out, struck(BOLT, gun.works_pitch * vary), 0.028, gun.works);
  mix(out, struck(BOLT, gun.works_pitch * 1.18 * vary), 0.051, gun.works * 0.7);
  // Thousands of shots a match: less of what the ear tires of, more of what the chest feels.
  return low_shelf(peak_eq(std::move(out), 4400, -7, 0.9), 170, 3);
}

Samples in_street(const Samples& dry, double level, const Street& street) {
  Samples out = dry;
  mix(out, echo_of(high_pass(dry, 90), street), 0, level);
  return high_pass(std::move(out), 32);
}

// Fifteen shots a second. Who plays it starts it again at the first shot in its last quarter second and
// stops it soon after the last one, so the beat has to run on across the restart: the quarter begins half
// a beat before a shot.
Samples burst(const Gun& gun, unsigned seed, double street) {
  constexpr double BEAT = 1.0 / 15;
  constexpr double LENGTH = 36 * BEAT + 0.25 - BEAT / 2;
  Samples out = silence(LENGTH);
  Dice dice(seed);
  for (int i = 0; i * BEAT < LENGTH; i++)
    mix(out, shot(gun, seed + unsigned(i) * 7, dice.between(0.96, 1.05)), i * BEAT, dice.between(0.9, 1));
  out = in_street(out, street, {.nearest = 8, .tail = 0.5, .bright = 3000});
  return faded(lasting(compressed(std::move(out), -9, 3, 0.002, 0.05), LENGTH), 0, 0.03);
}

}  // namespace

Samples rifle(unsigned take) {
  constexpr double VARY[] = {1, 1.05, 0.96};
  return in_street(shot(RIFLE, 1 + 10 * take, VARY[take - 1]), 0.5,
                   {.nearest = 11, .tail = 0.9, .bright = 3800});
}
Samples sidearm() {
  return in_street(shot(SIDEARM, 23), 0.38, {.nearest = 8, .tail = 0.6, .bright = 4600});
}
Samples close_gun() {
  return in_street(shot(SAWED, 37), 0.5, {.nearest = 10, .tail = 0.9, .bright = 3000});
}
Samples shotgun_blast() {
  return in_street(shot(SHOTGUN, 41), 0.6, {.nearest = 13, .tail = 1.3, .bright = 2600});
}
Samples mounted_mg_fire() {
  return burst(HEAVY, 53, 0.35);
}
Samples belt_mg_fire() {
  return burst(BELT, 67, 0.28);
}

Samples driveby_burst() {
  Samples out;
  for (unsigned i = 0; i < 4; i++)
    mix(out, shot(MACHINE_PISTOL, 83 + i * 5, 1 + 0.02 * (i % 3)), 0.078 * i, 1 - 0.05 * i);
  return in_street(out, 0.35, {.nearest = 9, .tail = 0.6, .bright = 3500});
}

}  // namespace zrv::assets
