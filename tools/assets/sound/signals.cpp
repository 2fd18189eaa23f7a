// What tells the player something: short motifs in the key of the music, clicks, and the phone.
#include <initializer_list>
#include <utility>

#include "assets/sound/filters.h"
#include "assets/sound/instruments.h"
#include "assets/sound/recipes.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

struct Tone {
  double at;
  int note;
  double seconds;
  double level = 1;
};

template <class Instrument>
Samples motif(std::initializer_list<Tone> tones, Instrument play) {
  Samples out;
  for (const Tone& tone : tones) mix(out, play(tone.note, tone.seconds), tone.at, tone.level);
  return out;
}

Samples in_room(Samples dry, double level) {
  mix(dry, echo_of(high_pass(dry, 250), {.nearest = 4, .tail = 0.5, .bright = 5000}), 0, level);
  return faded(std::move(dry), 0, 0.2);
}

Samples two_tones(double a, double b, double seconds) {
  Samples out = sine(seconds, a);
  mix(out, sine(seconds, b));
  return faded(std::move(out), 0.003, 0.004);
}

// The band that a telephone lets through, and its small overdriven speaker.
Samples on_the_phone(Samples sound) {
  return saturated(low_pass(high_pass(std::move(sound), 330), 3400), 1.3);
}

}  // namespace

Samples objective() {
  return in_room(motif({{0, 76, 0.35}, {0.12, 81, 0.6}}, bell), 0.25);
}

Samples capture() {
  Samples out = motif({{0, 69, 0.4}, {0.09, 72, 0.4}, {0.18, 76, 0.4}, {0.27, 81, 0.8, 1.1}}, bell);
  mix(out, motif({{0.27, 57, 0.55, 0.35}, {0.27, 64, 0.55, 0.3}}, brass));
  mix(out, kick(), 0.27, 0.7);
  return in_room(std::move(out), 0.25);
}

Samples capture_lost() {
  Samples out = motif({{0, 76, 0.35}, {0.13, 75, 0.35}, {0.26, 69, 0.8}}, keys);
  mix(out, motif({{0.26, 45, 0.7, 0.6}}, brass));
  return in_room(low_pass(std::move(out), 2600), 0.25);
}

Samples victory() {
  Samples out = motif({{0, 57, 0.16},
                       {0, 64, 0.16},
                       {0.18, 57, 0.16},
                       {0.18, 64, 0.16},
                       {0.36, 60, 0.3},
                       {0.36, 67, 0.3},
                       {0.70, 62, 0.3},
                       {0.70, 69, 0.3},
                       {1.04, 57, 1.4},
                       {1.04, 64, 1.4},
                       {1.04, 69, 1.4},
                       {1.04, 73, 1.4, 0.8}},
                      brass);
  mix(out, motif({{1.04, 81, 1.0, 0.5}, {1.2, 85, 1.0, 0.45}, {1.36, 88, 1.2, 0.45}}, bell));
  for (double at : {0.0, 0.36, 0.70, 1.04}) mix(out, kick(), at, 1.6);
  for (double at : {0.18, 1.04}) mix(out, clap(), at, 0.8);
  mix(out, low_bass(33, 1.3), 1.04, 1.4);
  return in_room(std::move(out), 0.3);
}

Samples defeat() {
  Samples out = motif(
      {{0, 69, 0.6}, {0.34, 67, 0.6}, {0.68, 65, 0.6}, {1.02, 64, 1.5}, {1.02, 57, 1.5}, {1.02, 60, 1.5}},
      keys);
  mix(out, low_bass(40, 0.9), 0, 0.9);
  mix(out, low_bass(33, 1.4), 1.02, 1.1);
  return in_room(low_pass(std::move(out), {5000, 1200, 1.6}), 0.35);
}

Samples kill_confirm() {
  Samples out = motif({{0.02, 81, 0.3, 0.8}, {0.085, 88, 0.45}}, bell);
  mix(out, kick(), 0, 1.3);
  mix(out, clap(), 0, 0.25);
  return in_room(std::move(out), 0.15);
}

Samples hitmarker() {
  // The tick lies above the guns, which it comes together with, and is there at once.
  constexpr Mode TICK[] = {{2350, 0.9, 0.10}, {3520, 1.0, 0.13}, {5280, 0.6, 0.08}, {7040, 0.3, 0.05}};
  Samples out = struck(TICK, 1, 0.00002);
  mix(out, decaying(band_pass(white_noise(0.012, 301), 4300, 0.9), 0.009), 0, 1.4);
  return faded(lasting(std::move(out), 0.11), 0, 0.03);
}

Samples snitch_ping() {
  Samples out = faded(decaying(sine(0.5, {1480, 1318.5, 0.05}), 0.5), 0.002, 0.05);
  mix(out, decaying(sine(0.4, 2637), 0.25), 0, 0.2);
  Samples far = low_pass(out, 1900);
  mix(out, far, 0.21, 0.35);
  mix(out, far, 0.42, 0.13);
  return faded(std::move(out), 0, 0.1);
}

Samples ui_click() {
  constexpr Mode KEY[] = {{720, 0.8, 0.03}, {1490, 1.0, 0.035}, {2860, 0.5, 0.02}};
  Samples out = struck(KEY, 1, 0.0002);
  mix(out, decaying(band_pass(white_noise(0.008, 303), 3600, 0.8), 0.006), 0, 0.5);
  return faded(lasting(std::move(out), 0.06), 0, 0.015);
}

Samples phone_dial() {
  constexpr double ROWS[] = {697, 770, 852, 941}, COLUMNS[] = {1209, 1336, 1477};
  constexpr std::pair<int, int> NUMBER[] = {{1, 1}, {1, 1}, {1, 1}, {3, 1}, {0, 0}, {2, 2}};
  Samples out;
  double at = 0;
  for (auto [row, column] : NUMBER) {
    mix(out, two_tones(ROWS[row], COLUMNS[column], 0.052), at);
    at += 0.08;
  }
  return faded(on_the_phone(std::move(out)), 0, 0.01);
}

Samples phone_ring() {
  return on_the_phone(faded(two_tones(440, 480, 0.55), 0.01, 0.05));
}

Samples phone_hangup() {
  Samples out = decaying(band_pass(white_noise(0.02, 304), 1900, 0.8), 0.015);
  for (double at : {0.05, 0.17}) mix(out, two_tones(480, 620, 0.07), at, 0.5);
  return faded(on_the_phone(std::move(out)), 0, 0.02);
}

}  // namespace zrv::assets
