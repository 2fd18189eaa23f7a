// What a sound passes through: filters, saturation, rooms and streets.
#pragma once

#include "assets/sound/samples.h"

namespace zrv::assets {

// 12 dB an octave; `q` above 0.7 lifts the corner. The corner may glide.
Samples low_pass(Samples sound, Glide hz, double q = 0.707);
Samples high_pass(Samples sound, Glide hz, double q = 0.707);
// The middle keeps its level, whatever the width.
Samples band_pass(Samples sound, Glide hz, double q = 1);
// Lifts or lowers what lies around (peak), below (low shelf) or above (high shelf) the frequency.
Samples peak_eq(Samples sound, double hz, double db, double q = 1);
Samples low_shelf(Samples sound, double hz, double db);
Samples high_shelf(Samples sound, double hz, double db);

// Rounds off what passes full scale; with more drive the whole sound grows dense.
Samples saturated(Samples sound, double drive);

// Facades answer, then the street dies away. The result is the echo alone, `tail` seconds longer.
struct Street {
  double nearest = 9;    // metres to the closest wall
  double tail = 0.8;     // seconds to a thousandth
  double bright = 4000;  // hertz that walls still give back
};
Samples echo_of(const Samples& sound, const Street& street, unsigned seed = 1);
// What the facades answer, without what follows.
Samples answers_of(const Samples& sound, const Street& street, unsigned seed = 1);

}  // namespace zrv::assets
