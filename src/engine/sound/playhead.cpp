#include "engine/sound/playhead.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zrv {

namespace {

// The value between the second and the third of four frames. Straight lines would make every S hiss.
float curve(const float* frames, std::size_t stride, float part) {
  const float a = frames[0], b = frames[stride], c = frames[2 * stride], d = frames[3 * stride];
  const float bend = a - 2.5f * b + 2.0f * c - 0.5f * d, twist = 0.5f * (d - a) + 1.5f * (b - c);
  return ((twist * part + bend) * part + 0.5f * (c - a)) * part + b;
}

}  // namespace

Playhead::Playhead(SoundPtr sound, double from_seconds)
    : sound_(std::move(sound)),
      file_(sound_->file.empty() ? nullptr : std::make_unique<SoundDecoder>(sound_->file)),
      at_(std::clamp(from_seconds, 0.0, sound_->seconds()) * sound_->rate),
      ahead_(static_cast<std::size_t>(sound_->channels)) {}

// Reads over the end of a loop into its beginning; after any other sound comes silence.
void Playhead::fetch(std::size_t frames) {
  const auto channels = static_cast<std::size_t>(sound_->channels);
  std::size_t known = ahead_.size() / channels - 1;
  if (known < frames) ahead_.resize((frames + 1) * channels);
  while (known < frames) {
    std::size_t from = static_cast<std::size_t>(at_) + known;
    if (from >= sound_->frames() && !sound_->loops) return;
    from %= sound_->frames();
    const std::size_t count = std::min(frames - known, sound_->frames() - from);
    const std::span<float> part(ahead_.data() + (known + 1) * channels, count * channels);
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
  fetch(static_cast<std::size_t>(at + speed * static_cast<double>(count)) + 3);
  for (std::size_t i = 0; i < count; ++i) {
    const auto here = static_cast<std::size_t>(at);
    const auto part = static_cast<float>(at - static_cast<double>(here));
    const float* left = ahead_.data() + here * channels;
    stereo[2 * i] = curve(left, channels, part);
    stereo[2 * i + 1] = channels == 1 ? stereo[2 * i] : curve(left + 1, channels, part);
    at += speed;
  }
  pass(speed * static_cast<double>(count));
}

void Playhead::pass(double frames) {
  const auto before = static_cast<std::size_t>(at_);
  at_ += frames;
  const std::size_t passed = static_cast<std::size_t>(at_) - before;
  const auto channels = static_cast<std::size_t>(sound_->channels);
  const std::size_t old = std::min(ahead_.size() - channels, passed * channels);
  ahead_.erase(ahead_.begin(), ahead_.begin() + static_cast<std::ptrdiff_t>(old));
  if (over() && sound_->loops) at_ = std::fmod(at_, static_cast<double>(sound_->frames()));
}

}  // namespace zrv
