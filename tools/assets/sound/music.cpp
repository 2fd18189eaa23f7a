// Two loops in A minor. Patterns are written sixteen steps a bar: "x" strikes, "o" is softer.
#include <initializer_list>
#include <string_view>
#include <utility>

#include "assets/sound/filters.h"
#include "assets/sound/instruments.h"
#include "assets/sound/loudness.h"
#include "assets/sound/recipes.h"
#include "assets/sound/sources.h"

namespace zrv::assets {
namespace {

struct Tempo {
  double beats_a_minute;
  double swing;  // how late every second sixteenth comes, as a part of a sixteenth

  double sixteenth() const { return 15 / beats_a_minute; }
  double bar() const { return 16 * sixteenth(); }
  double at(int bars, double step) const {
    const bool late = int(step) % 2 == 1;
    return bars * bar() + (step + (late ? swing : 0)) * sixteenth();
  }
};

struct Note {
  double step;  // sixteenths from the start of the bar
  int note;
  double length;  // in sixteenths
};

void beat(Samples& loop, const Tempo& tempo, int bar, std::string_view pattern, const Samples& drum,
          double level) {
  for (int step = 0; step < int(pattern.size()); step++)
    if (pattern[std::size_t(step)] != '.')
      mix_around(loop, drum, tempo.at(bar, step), level * (pattern[std::size_t(step)] == 'x' ? 1 : 0.5));
}

template <class Instrument>
void play(Samples& loop, const Tempo& tempo, int bar, std::initializer_list<Note> notes,
          Instrument instrument, double level) {
  for (const Note& n : notes)
    mix_around(loop, instrument(n.note, n.length * tempo.sixteenth()), tempo.at(bar, n.step), level);
}

void add_room(Samples& loop, const Samples& send, double level) {
  mix_around(loop, echo_of(send, {.nearest = 5, .tail = 1.4, .bright = 4200}), 0, level);
}

// The menu's song: a theme twice, a bridge that begins in half time, and the theme once more with an answer
// of its own.
constexpr Tempo MENU{78, 0.22};
constexpr std::string_view SONG = "01230123012301231425142301230123";  // the chord of each bar
constexpr int BARS = int(SONG.size()), BRIDGE = 16, RETURN = 24;
// clang-format off
constexpr int CHORDS[][5] = {  // the root, then four voices above it
    {33, 60, 64, 67, 71},  // Am9
    {29, 57, 60, 64, 67},  // Fmaj9
    {38, 57, 60, 64, 65},  // Dm9
    {28, 56, 62, 64, 67},  // E7(#9)
    {28, 55, 59, 62, 67},  // Em7
    {36, 55, 59, 62, 64},  // Cmaj9
};
// clang-format on

void play_rhythm(Samples& loop, int bar) {
  if (bar < 2) return;
  if (bar >= BRIDGE && bar < BRIDGE + 4) {
    beat(loop, MENU, bar, "x.........x.....", kick(), 0.5);
    beat(loop, MENU, bar, "........x.......", snare(), 0.3);
    beat(loop, MENU, bar, "....o.......o...", hat(0.09), 0.3);
    return;
  }
  const bool leads_on = bar == RETURN - 1 || bar == BARS - 1;
  beat(loop, MENU, bar, bar % 2 ? "x......x..x....." : "x.........x..o..", kick(), 0.5);
  beat(loop, MENU, bar, leads_on ? "....x.......x.ox" : "....x.......x...", snare(), 0.3);
  beat(loop, MENU, bar, "....o.......x..o", clap(), 0.24);
  if (bar >= 4) beat(loop, MENU, bar, "x.o.x.o.x.o.x.o.", hat(0.04), 0.3);
}

void play_melody(Samples& voices) {
  const auto ring = [&](int bar, std::initializer_list<Note> notes) {
    play(voices, MENU, bar, notes, bell, 0.2);
  };
  ring(8, {{2, 76, 5}, {6, 79, 4}, {8, 81, 8}});
  ring(9, {{4, 79, 4}, {8, 76, 8}});
  ring(10, {{2, 77, 5}, {6, 76, 4}, {8, 74, 8}});
  ring(11, {{4, 71, 4}, {8, 68, 8}});
  ring(12, {{2, 76, 5}, {6, 79, 4}, {8, 84, 8}});
  ring(13, {{4, 83, 4}, {8, 79, 8}});
  ring(14, {{2, 77, 5}, {6, 81, 4}, {8, 76, 8}});
  ring(15, {{0, 74, 6}, {6, 71, 4}, {10, 68, 6}});
  int last = 84;
  const auto sing = [&](int bar, std::initializer_list<Note> notes) {
    play(
        voices, MENU, bar, notes,
        [&](int note, double seconds) { return whistle(std::exchange(last, note), note, seconds); }, 0.05);
  };
  sing(16, {{4, 84, 6}, {10, 81, 6}});
  sing(17, {{0, 83, 10}, {12, 79, 4}});
  sing(18, {{0, 81, 6}, {6, 77, 4}, {10, 76, 6}});
  sing(19, {{0, 79, 12}});
  sing(20, {{4, 84, 4}, {8, 88, 8}});
  sing(21, {{0, 86, 6}, {6, 83, 4}, {10, 79, 6}});
  sing(22, {{0, 81, 6}, {6, 86, 4}, {10, 89, 6}});
  sing(23, {{0, 88, 8}, {8, 80, 8}});
  ring(24, {{0, 72, 3}, {3, 76, 3}, {6, 79, 4}, {10, 83, 6}});
  ring(25, {{2, 81, 5}, {8, 79, 8}});
  ring(26, {{0, 77, 3}, {3, 76, 3}, {6, 74, 4}, {10, 72, 6}});
  ring(27, {{2, 71, 5}, {8, 74, 4}, {12, 71, 4}});
  ring(28, {{0, 72, 3}, {3, 76, 3}, {6, 79, 4}, {10, 84, 6}});
  ring(29, {{2, 83, 5}, {8, 81, 8}});
  ring(30, {{0, 81, 3}, {3, 77, 3}, {6, 76, 4}, {10, 74, 6}});
  ring(31, {{0, 71, 8}, {8, 68, 8}});
}

}  // namespace

std::vector<Samples> driveby_beat() {
  constexpr Tempo TEMPO{90, 0.18};
  Samples loop = silence(8 * TEMPO.bar()), lead = loop;
  int last = 81;
  const auto slide = [&](int note, double seconds) {
    return whistle(std::exchange(last, note), note, seconds);
  };
  for (int bar = 0; bar < 8; bar++) {
    beat(loop, TEMPO, bar, bar % 2 ? "x..x..x...x.o..." : "x.....x...x.....", kick(), 0.8);
    beat(loop, TEMPO, bar, bar == 7 ? "....x.......x.ox" : "....x.......x...", snare(), 0.55);
    beat(loop, TEMPO, bar, "....x.......x...", clap(), 0.35);
    beat(loop, TEMPO, bar, "x.o.x.o.x.o.x.oo", hat(0.05), 0.42);
    beat(loop, TEMPO, bar, "..............x.", hat(0.22), 0.3);
    if (bar % 4 < 2)
      play(loop, TEMPO, bar,
           {{0, 33, 3}, {3, 33, 2}, {6, 45, 1.5}, {8, 36, 2}, {10, 38, 2}, {13, 40, 1.5}, {15, 31, 1}},
           pluck_bass, 0.5);
    else if (bar % 4 == 2)
      play(loop, TEMPO, bar, {{0, 29, 3}, {3, 29, 2}, {6, 41, 1.5}, {8, 29, 2}, {10, 33, 2}, {13, 36, 2}},
           pluck_bass, 0.5);
    else
      play(loop, TEMPO, bar, {{0, 28, 3}, {3, 28, 2}, {6, 40, 1.5}, {8, 28, 2}, {10, 32, 2}, {13, 35, 2}},
           pluck_bass, 0.5);
    play(loop, TEMPO, bar,
         {{4, bar % 4 == 2 ? 65 : 64, 1.5},
          {4,
           bar % 4 == 2   ? 69
           : bar % 4 == 3 ? 68
                          : 69,
           1.5},
          {4,
           bar % 4 == 2   ? 72
           : bar % 4 == 3 ? 71
                          : 72,
           1.5},
          {11, bar % 4 == 3 ? 68 : 69, 1.5},
          {11, bar % 4 == 3 ? 71 : 72, 1.5}},
         keys, 0.32);
  }
  play(lead, TEMPO, 2, {{0, 84, 6}, {6, 83, 2}, {8, 81, 6}}, slide, 0.22);
  play(lead, TEMPO, 3, {{0, 80, 6}, {8, 83, 7}}, slide, 0.22);
  play(lead, TEMPO, 6, {{0, 88, 5}, {5, 86, 3}, {8, 84, 4}, {12, 81, 4}}, slide, 0.22);
  play(lead, TEMPO, 7, {{0, 83, 8}, {8, 80, 6}}, slide, 0.22);
  mix_around(loop, lead, 0);
  add_room(loop, lead, 0.6);
  return {saturated(scaled(std::move(loop), 0.7), 1.2)};
}

std::vector<Samples> menu_music() {
  Samples middle = silence(BARS * MENU.bar()), send = middle;
  std::vector<Samples> sides(2, middle);
  for (int bar = 0; bar < BARS; bar++) {
    const auto& chord = CHORDS[SONG[std::size_t(bar)] - '0'];
    for (int voice = 1; voice < 5; voice++) {
      const double pan = 0.25 + 0.17 * (voice - 1);
      const Samples strings = pad(chord[voice], MENU.bar());
      const Samples tine = keys(chord[voice], 9 * MENU.sixteenth()),
                    stab = keys(chord[voice], 4 * MENU.sixteenth());
      for (int side = 0; side < 2; side++) {
        const double level = side ? pan : 1 - pan;
        mix_around(sides[std::size_t(side)], strings, MENU.at(bar, 0), 0.085 * level);
        mix_around(sides[std::size_t(side)], tine, MENU.at(bar, 0) + 0.012 * voice, 0.36 * level);
        mix_around(sides[std::size_t(side)], stab, MENU.at(bar, 10) + 0.006 * voice, 0.24 * level);
      }
      mix_around(send, tine, MENU.at(bar, 0), 0.1);
    }
    const int root = chord[0] < 31 ? chord[0] + 12 : chord[0];
    play(middle, MENU, bar, {{0, root, 6}, {7, root, 2}, {10, root + 7, 3}, {14, root + 12, 2}}, low_bass,
         0.27);
    play_rhythm(middle, bar);
  }
  play_melody(send);
  mix_around(middle, send, 0);
  for (unsigned side = 0; side < 2; side++) {
    mix_around(sides[side], middle, 0);
    mix_around(sides[side], echo_of(send, {.nearest = 5, .tail = 1.8, .bright = 3800}, 601 + side), 0, 0.8);
  }
  return sides;
}

}  // namespace zrv::assets
