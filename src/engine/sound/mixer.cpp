#include "engine/sound/mixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace zrv {

namespace {

constexpr float LOUDEST_NEARBY = 1.4125f;  // +3 dB, however close it is
constexpr float FADE_SHARE = 0.2f;
constexpr float CENTRED_WITHIN = 0.5f;  // metres: what is that close has no side
constexpr std::size_t BLOCK = 256;      // frames over which gains glide, 6 ms

float distance_gain(const SoundPlace& place, float distance) {
  const float near = std::min(LOUDEST_NEARBY, place.unit_size / std::max(distance, 0.01f));
  const float left = (place.max_distance - distance) / (place.max_distance * FADE_SHARE);
  return near * std::clamp(left, 0.0f, 1.0f);
}

// Straight up to 0.8, then bending towards 1: loud moments get dense instead of torn.
float soft_clip(float v) {
  constexpr float KNEE = 0.8f;
  const float size = std::abs(v);
  if (size <= KNEE) return v;
  const float over = (size - KNEE) / (1.0f - KNEE);
  return std::copysign(KNEE + (1.0f - KNEE) * over / (1.0f + over), v);
}

}  // namespace

float gain_of_db(float db) {
  return db <= SoundMixer::SILENCE_DB ? 0.0f : std::pow(10.0f, db / 20.0f);
}

VoiceId SoundMixer::play(const SoundPtr& sound, const VoiceSettings& settings, double from_seconds) {
  if (!sound || sound->frames() == 0) return VoiceId::none;
  Playhead head(sound, from_seconds);
  const std::lock_guard lock(mutex_);
  voices_.push_back({.id = static_cast<VoiceId>(++last_id_), .head = std::move(head), .settings = settings});
  const VoiceId id = voices_.back().id;
  drop_quietest();
  return id;
}

void SoundMixer::drop_quietest() {
  const auto sounding = [](const Voice& voice) { return !voice.ending; };
  if (static_cast<std::size_t>(std::count_if(voices_.begin(), voices_.end(), sounding)) <= MAX_VOICES) return;
  // Loops go last: nobody would start them again when the listener comes near.
  Voice* quietest = nullptr;
  std::pair<bool, float> least;
  for (Voice& voice : voices_) {
    const auto gain = wanted_gain(voice);
    const std::pair rank{voice.head.sound().loops.load(), gain[0] + gain[1]};
    if (voice.ending || (quietest && rank >= least)) continue;
    quietest = &voice;
    least = rank;
  }
  quietest->ending = true;
}

const SoundMixer::Voice* SoundMixer::find(VoiceId id) const {
  const auto voice = std::find_if(voices_.begin(), voices_.end(), [&](const Voice& v) { return v.id == id; });
  return voice == voices_.end() || voice->ending ? nullptr : &*voice;
}

void SoundMixer::stop(VoiceId id, double fade_seconds) {
  const std::lock_guard lock(mutex_);
  const Voice* voice = find(id);
  if (!voice) return;
  const_cast<Voice*>(voice)->ending = true;
  const_cast<Voice*>(voice)->fade = static_cast<std::size_t>(fade_seconds * RATE);
}

void SoundMixer::stop_all() {
  const std::lock_guard lock(mutex_);
  for (Voice& voice : voices_) voice.ending = true;
}

void SoundMixer::change(VoiceId id, const VoiceSettings& settings) {
  const std::lock_guard lock(mutex_);
  if (const Voice* voice = find(id)) const_cast<Voice*>(voice)->settings = settings;
}

bool SoundMixer::playing(VoiceId id) const {
  const std::lock_guard lock(mutex_);
  return find(id) != nullptr;
}

double SoundMixer::position_seconds(VoiceId id) const {
  const std::lock_guard lock(mutex_);
  const Voice* voice = find(id);
  return voice ? voice->head.seconds() : 0.0;
}

void SoundMixer::set_listener(const Vec3f& position, const Vec3f& right) {
  const std::lock_guard lock(mutex_);
  listener_ = position;
  right_ = right;
}

void SoundMixer::set_master(float volume_db, bool muted) {
  const std::lock_guard lock(mutex_);
  master_ = muted ? 0.0f : gain_of_db(volume_db);
}

void SoundMixer::set_duck_db(float db) {
  const std::lock_guard lock(mutex_);
  duck_db_ = db;
}

std::array<float, 2> SoundMixer::wanted_gain(const Voice& voice) const {
  const float bus_db = voice.settings.bus == SoundBus::narrator ? 0.0f : -duck_db_;
  const float gain = master_ * gain_of_db(voice.settings.volume_db + bus_db);
  if (!voice.settings.place) return {gain, gain};
  const Vec3f to = voice.settings.place->position - listener_;
  const float distance = glm::length(to);
  const float side = distance < CENTRED_WITHIN ? 0.0f : glm::dot(to, right_) / distance;
  // The same power from every side, and the plain gain straight ahead.
  const float angle = (side + 1.0f) * 0.785398f;
  const float all = gain * distance_gain(*voice.settings.place, distance) * 1.41421f;
  return {all * std::cos(angle), all * std::sin(angle)};
}

std::array<float, 2> SoundMixer::gain_after(Voice& voice, std::size_t frames) const {
  if (!voice.ending) return wanted_gain(voice);
  const float left =
      frames < voice.fade ? 1.0f - static_cast<float>(frames) / static_cast<float>(voice.fade) : 0.0f;
  voice.fade -= std::min(frames, voice.fade);
  return {voice.gain[0] * left, voice.gain[1] * left};
}

// False when the voice is over.
bool SoundMixer::add(Voice& voice, std::span<float> stereo) {
  const std::size_t count = stereo.size() / 2;
  const auto wanted = gain_after(voice, count);
  if (voice.fresh) voice.gain = wanted;
  voice.fresh = false;
  std::array<float, 2> gain = voice.gain;
  const std::array<float, 2> glide{(wanted[0] - gain[0]) / static_cast<float>(count),
                                   (wanted[1] - gain[1]) / static_cast<float>(count)};
  std::array<float, 2 * BLOCK> block;
  const std::span<float> own(block.data(), stereo.size());
  voice.head.read(static_cast<double>(voice.settings.pitch) * voice.head.sound().rate / RATE, own);
  for (std::size_t i = 0; i < stereo.size(); ++i) stereo[i] += own[i] * (gain[i % 2] += glide[i % 2]);
  voice.gain = wanted;
  return !voice.head.over() && (!voice.ending || voice.fade > 0);
}

void SoundMixer::mix(std::span<float> stereo) {
  std::fill(stereo.begin(), stereo.end(), 0.0f);
  const std::lock_guard lock(mutex_);
  for (std::size_t start = 0; start < stereo.size(); start += 2 * BLOCK) {
    const auto block = stereo.subspan(start, std::min(2 * BLOCK, stereo.size() - start));
    std::erase_if(voices_, [&](Voice& voice) { return !add(voice, block); });
  }
  for (float& v : stereo) v = soft_clip(v);
}

void SoundMixer::skip(double seconds) {
  const std::lock_guard lock(mutex_);
  std::erase_if(voices_, [seconds](Voice& voice) {
    voice.head.pass(seconds * static_cast<double>(voice.settings.pitch) * voice.head.sound().rate);
    return voice.ending || voice.head.over();
  });
}

}  // namespace zrv
