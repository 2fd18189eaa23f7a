// Runs through a sound at any speed, be it in memory or still in its file.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/sound/decoder.h"
#include "engine/sound/sound.h"

namespace zrv {

class Playhead {
 public:
  // Opens a long sound's file, so that whoever reads on need not wait for it.
  Playhead(SoundPtr sound, double from_seconds);

  const Sound& sound() const { return *sound_; }
  double seconds() const { return at_ / sound_->rate; }
  bool over() const { return at_ >= static_cast<double>(sound_->frames()); }  // never in a loop

  // Reads what comes next, left and right side by side; `speed` is in frames of the sound for one of these.
  void read(double speed, std::span<float> stereo);
  void pass(double frames);

 private:
  void fetch(std::size_t frames);

  SoundPtr sound_;
  std::unique_ptr<SoundDecoder> file_;
  double at_;                 // frames
  std::vector<float> ahead_;  // the frame before it, and what follows from there
};

}  // namespace zrv
