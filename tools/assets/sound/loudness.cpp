#include "assets/sound/loudness.h"

#include <algorithm>

namespace zrv::assets {
namespace {

struct Biquad {
  double b0, b1, b2, a1, a2, z1 = 0, z2 = 0;

  double operator()(double x) {
    const double y = b0 * x + z1;
    z1 = b1 * x - a1 * y + z2;
    z2 = b2 * x - a2 * y;
    return y;
  }
};

// The two stages of the broadcast loudness weighting (ITU-R BS.1770) at our rate.
Biquad head_lift() {
  const double k = std::tan(TURN / 2 * 1681.974450955533 / RATE), q = 0.7071752369554196;
  const double vh = std::pow(10.0, 3.999843853973347 / 20), vb = std::pow(vh, 0.4996667741545416);
  const double a0 = 1 + k / q + k * k;
  return {(vh + vb * k / q + k * k) / a0, 2 * (k * k - vh) / a0, (vh - vb * k / q + k * k) / a0,
          2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}
Biquad low_cut() {
  const double k = std::tan(TURN / 2 * 38.13547087602444 / RATE), q = 0.5003270373238773;
  const double a0 = 1 + k / q + k * k;
  return {1, -2, 1, 2 * (k * k - 1) / a0, (1 - k / q + k * k) / a0};
}

}  // namespace

double loudness_of(const Samples& sound) {
  Biquad lift = head_lift(), cut = low_cut();
  std::vector<double> energy(sound.size() + 1, 0.0);
  for (std::size_t i = 0; i < sound.size(); i++) {
    const double heard = cut(lift(sound[i]));
    energy[i + 1] = energy[i] + heard * heard;
  }
  const std::size_t window = samples_in(0.4);
  double loudest = 0;
  for (std::size_t end = std::min(window, sound.size()); end <= sound.size(); end += 441)
    loudest = std::max(loudest, energy[end] - energy[end - std::min(window, end)]);
  return -0.691 + 10 * std::log10(loudest / double(window) + 1e-12);
}

Samples compressed(Samples sound, double threshold_db, double ratio, double attack, double release) {
  const double up = 1 - std::exp(-1 / (attack * RATE)), down = 1 - std::exp(-1 / (release * RATE));
  double level = 0;
  for (float& s : sound) {
    const double now = std::abs(s);
    level += (now - level) * (now > level ? up : down);
    const double over = db_of(level) - threshold_db;
    if (over > 0) s = float(s * gain_of(-over * (1 - 1 / ratio)));
  }
  return sound;
}

Samples limited(Samples sound, double ceiling) {
  const std::size_t ahead = samples_in(0.0015);
  std::vector<double> gain(sound.size() + ahead, 1.0);
  for (std::size_t i = 0; i < sound.size(); i++) {
    const double need = ceiling / std::max(double(std::abs(sound[i])), ceiling);
    // A ramp that reaches the needed gain when the peak comes.
    for (std::size_t k = 0; need < 1 && k <= ahead && k <= i; k++)
      gain[i - k] = std::min(gain[i - k], need + (1 - need) * double(k) / double(ahead));
  }
  const double release = std::exp(-1 / (0.04 * RATE));
  double held = 1;
  for (std::size_t i = 0; i < sound.size(); i++) {
    held = std::min(gain[i], 1 - (1 - held) * release);
    sound[i] = float(sound[i] * held);
  }
  return sound;
}

Samples levelled(Samples sound, double loudness) {
  constexpr double CEILING = 0.8;
  // Limiting takes loudness away, so the gain is found in a few rounds.
  double gain = gain_of(loudness - loudness_of(sound));
  Samples out;
  for (int round = 0; round < 5; round++) {
    out = limited(scaled(sound, gain), CEILING);
    const double missing = loudness - loudness_of(out);
    if (std::abs(missing) < 0.1) break;
    gain *= gain_of(std::clamp(missing, -6.0, 3.0));
  }
  return out;
}

}  // namespace zrv::assets
