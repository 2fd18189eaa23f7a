#include "engine/sound/playhead.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zrv {

Playhead::Playhead(SoundPtr sound, double from_seconds)
    : sound_(std::move(sound)),
      file_(sound_->file.empty() ? nullptr : std::make_unique<SoundDecoder>(sound_->file)),
      at_(std::clamp(from_seconds, 0.0, sound_->seconds()) * sound_->rate) {}

// Over the end of a loop into its beginning; after any other sound comes silence.
void Playhead::fetch(std::size_t frames) {
  const auto channels = static_cast<std::size_t>(sound_->channels);
  std::size_t known = ahead_.size() / channels;
  if (known < frames) ahead_.resize(frames * channels);
  while (known < frames) {
    std::size_t from = static_cast<std::size_t>(at_) + known;
    if (from >= sound_->frames() && !sound_->loops) return;
    from %= sound_->frames();
    const std::size_t count = std::min(frames - known, sound_->frames() - from);
    const std::span<float> part(ahead_.data() + known * channels, count * channels);
    if (file_)
      file_->read(from, part);
    else
      std::copy_n(sound_->samples.begin() + static_cast<std::ptrdiff_t>(from * channels), part.size(),
                  part.begin());
    known += count;
  }
}

void Playhead::read(double speed, std::span<float> stereo) {
  const std::size_t count = stereo.size() / 2;
  const auto channels = static_cast<std::size_t>(sound_->channels);
  double at = at_ - std::floor(at_);
  fetch(static_cast<std::size_t>(at + speed * static_cast<double>(count)) + 2);
  for (std::size_t i = 0; i < count; ++i) {
    const auto here = static_cast<std::size_t>(at);
    const auto part = static_cast<float>(at - static_cast<double>(here));
    const float *a = ahead_.data() + here * channels, *b = a + channels;
    stereo[2 * i] = a[0] + (b[0] - a[0]) * part;
    stereo[2 * i + 1] = a[channels - 1] + (b[channels - 1] - a[channels - 1]) * part;
    at += speed;
  }
  pass(speed * static_cast<double>(count));
}

void Playhead::pass(double frames) {
  const auto before = static_cast<std::size_t>(at_);
  at_ += frames;
  const std::size_t passed = static_cast<std::size_t>(at_) - before;
  const std::size_t old = std::min(ahead_.size(), passed * static_cast<std::size_t>(sound_->channels));
  ahead_.erase(ahead_.begin(), ahead_.begin() + static_cast<std::ptrdiff_t>(old));
  if (over() && sound_->loops) at_ = std::fmod(at_, static_cast<double>(sound_->frames()));
}

}  // namespace zrv
