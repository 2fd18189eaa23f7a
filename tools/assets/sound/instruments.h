// The players of signals and music. Notes are numbered by half tones, 69 is the A of 440 Hz.
#pragma once

#include "assets/sound/samples.h"

namespace zrv::assets {

inline double pitch_of(int note) {
  return 440.0 * std::pow(2.0, (note - 69) / 12.0);
}

Samples bell(int note, double seconds);      // clear, with a metallic start
Samples keys(int note, double seconds);      // electric piano
Samples brass(int note, double seconds);     // opens as it swells
Samples pad(int note, double seconds);       // slow strings; ends `seconds` plus a soft release
Samples low_bass(int note, double seconds);  // deep drum-machine bass
Samples pluck_bass(int note, double seconds);
Samples whistle(int from, int note, double seconds);  // slides up or down to its note

Samples kick();
Samples snare();
Samples clap();
Samples hat(double seconds);

}  // namespace zrv::assets
