// How loud a sound is to the ear, and bringing it to where it belongs.
#pragma once

#include "assets/sound/samples.h"

namespace zrv::assets {

// Loudness units below full scale, weighted as hearing is, of the loudest 0.4 s (what is shorter is
// filled with silence: a tick is softer to the ear than a tone of its height).
double loudness_of(const Samples& sound);

// Evens out changes that last longer than `attack`: above the threshold only 1/ratio of the rise is left.
Samples compressed(Samples sound, double threshold_db, double ratio, double attack, double release);
// Nothing passes `ceiling`; the gain starts to fall before the peak comes.
Samples limited(Samples sound, double ceiling);

// The sound as loud as asked. Its peaks stay 2 dB under full scale, since the encoder may overshoot.
Samples levelled(Samples sound, double loudness);

}  // namespace zrv::assets
