#include "engine/sound/mixer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/clock.h"
#include "base/math.h"

namespace zrv {

namespace {

constexpr std::size_t BLOCK = 256;  // frames over which gains glide, 6 ms

constexpr float LOUDEST = 0.8f;

// Follows the signal almost up to the loudest, then bends towards 1: nothing gets torn.
float soft_clip(float v) {
  const float size = std::abs(v);
  if (size <= LOUDEST) return v;
  const float over = (size - LOUDEST) / (1.0f - LOUDEST);
  return std::copysign(LOUDEST + (1.0f - LOUDEST) * over / (1.0f + over), v);
}

// Adds every second sample of one signal to those of another, at a gain that glides and without what is too
// high. Returns the last one, for the next time.
float add_ear(std::span<float> to, std::span<const float> own, const std::array<float, 2>& glide,
              float highest, float last) {
  const float keep = std::exp(-static_cast<float>(TAU) * highest / SoundMixer::RATE);
  const float step = (glide[1] - glide[0]) / static_cast<float>((own.size() + 1) / 2);
  float gain = glide[0];
  for (std::size_t i = 0; i < own.size(); i += 2) {
    last = own[i] + (last - own[i]) * keep;
    to[i] += last * (gain += step);
  }
  return last;
}

}  // namespace

float gain_of_db(float db) {
  return db <= SoundMixer::SILENCE_DB ? 0.0f : std::pow(10.0f, db / 20.0f);
}

VoiceId SoundMixer::play(const SoundPtr& sound, const VoiceSettings& settings, double from_seconds) {
  if (!sound || sound->frames() == 0) return VoiceId::none;
  Playhead head(sound, from_seconds);
  const std::lock_guard lock(mutex_);
  voices_.push_back({.id = static_cast<VoiceId>(++last_id_),
                     .head = std::move(head),
                     .settings = settings,
                     .wait = blocks_to_wait()});
  const VoiceId id = voices_.back().id;
  drop_quietest();
  return id;
}

// Devices ask a little early or late: their time is followed slowly.
void SoundMixer::follow_device(std::size_t frames) {
  if (!clock_) return;
  const std::int64_t now = clock_->us(), long_us = static_cast<std::int64_t>(asked_for_) * 1'000'000 / RATE;
  const std::int64_t late = now - (asked_us_ + long_us);
  asked_us_ = std::abs(late) < long_us ? now - late * 7 / 8 : now;
  asked_for_ = frames;
}

std::size_t SoundMixer::blocks_to_wait() const {
  if (!clock_ || asked_for_ == 0) return 0;
  const std::int64_t passed = std::max<std::int64_t>(0, clock_->us() - asked_us_) * RATE / 1'000'000;
  return std::min(static_cast<std::size_t>(passed), asked_for_ - 1) / BLOCK;
}

void SoundMixer::drop_quietest() {
  const auto sounding = [](const Voice& voice) { return !voice.ending; };
  if (static_cast<std::size_t>(std::count_if(voices_.begin(), voices_.end(), sounding)) <= MAX_VOICES) return;
  // Loops go last: nobody would start them again when the listener comes near.
  Voice* quietest = nullptr;
  std::pair<bool, float> least;
  for (Voice& voice : voices_) {
    const Ears gain = wanted(voice).gain;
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

// A voice that another one takes the place of goes on until that one starts.
void SoundMixer::stop(VoiceId id, double fade_seconds) {
  const std::lock_guard lock(mutex_);
  const Voice* found = find(id);
  if (!found) return;
  auto& voice = const_cast<Voice&>(*found);
  voice.ending = true;
  voice.fade = static_cast<std::size_t>(fade_seconds * RATE);
  if (!voice.fresh) voice.wait = blocks_to_wait();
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

void SoundMixer::set_clock(const Clock& clock) {
  const std::lock_guard lock(mutex_);
  clock_ = &clock;
}

void SoundMixer::set_listener(const Vec3f& position, const Vec3f& right) {
  const std::lock_guard lock(mutex_);
  listener_ = {position, right};
}

void SoundMixer::set_master(float volume_db, bool muted) {
  const std::lock_guard lock(mutex_);
  master_ = muted ? 0.0f : gain_of_db(volume_db);
}

void SoundMixer::set_duck_db(float db) {
  const std::lock_guard lock(mutex_);
  duck_db_ = db;
}

void SoundMixer::set_still(bool still) {
  const std::lock_guard lock(mutex_);
  still_ = still;
}

Arrival SoundMixer::wanted(const Voice& voice) const {
  if (still_ && voice.settings.place && voice.head.sound().loops) return {.gain = {}};
  const float bus_db = voice.settings.bus == SoundBus::narrator ? 0.0f : -duck_db_;
  const float gain = master_ * gain_of_db(voice.settings.volume_db + bus_db);
  Arrival arrival = voice.settings.place ? listener_.hear(*voice.settings.place) : Arrival();
  for (float& ear : arrival.gain) ear *= gain;
  return arrival;
}

// The gains that an ending voice has left after so many frames more.
Ears SoundMixer::fading(Voice& voice, std::size_t frames) {
  const float left =
      frames < voice.fade ? 1.0f - static_cast<float>(frames) / static_cast<float>(voice.fade) : 0.0f;
  voice.fade -= std::min(frames, voice.fade);
  return {voice.gain[0] * left, voice.gain[1] * left};
}

// Adds what the voice plays; false when it is over.
bool SoundMixer::add(Voice& voice, std::span<float> stereo) {
  const bool waits = voice.wait > 0;
  if (waits) --voice.wait;
  if (waits && voice.fresh) return !voice.ending;
  const bool ends = voice.ending && !waits;
  const std::size_t count = stereo.size() / 2;
  const double speed = static_cast<double>(voice.settings.pitch) * voice.head.sound().rate / RATE;
  const Arrival arrival = wanted(voice);
  const Ears gain = ends ? fading(voice, count) : arrival.gain;
  const Ears before = voice.fresh ? gain : voice.gain;
  if (before == Ears{} && gain == Ears{}) {
    voice.head.pass(speed * static_cast<double>(count));
  } else {
    std::array<float, 2 * BLOCK> block;
    const std::span<float> own(block.data(), stereo.size());
    voice.head.read(speed, own);
    if (voice.fresh) voice.last = {own[0], own[1]};
    for (const std::size_t ear : {0, 1})
      voice.last[ear] = add_ear(stereo.subspan(ear), own.subspan(ear), {before[ear], gain[ear]},
                                arrival.highest[ear], voice.last[ear]);
  }
  voice.gain = gain;
  voice.fresh = false;
  return !voice.head.over() && (!ends || voice.fade > 0);
}

// When much is loud at once, all of it steps back together and returns slowly. Only what comes before it has
// stepped back is rounded off.
void SoundMixer::limit(std::span<float> stereo) {
  constexpr float RETURN = 1.01f;      // 15 dB a second
  constexpr std::size_t AT_ONCE = 64;  // samples, under 1 ms
  float peak = LOUDEST;
  for (const float v : stereo) peak = std::max(peak, std::abs(v));
  const float wanted = std::min(limit_ * RETURN, LOUDEST / peak);
  const float from = std::exchange(limit_, wanted);
  const std::size_t steps = wanted < from ? AT_ONCE : stereo.size();
  for (std::size_t i = 0; i < stereo.size(); ++i) {
    const float part = std::min(1.0f, static_cast<float>(i) / static_cast<float>(steps));
    stereo[i] = soft_clip(stereo[i] * (from + (wanted - from) * part));
  }
}

void SoundMixer::mix(std::span<float> stereo) {
  std::fill(stereo.begin(), stereo.end(), 0.0f);
  const std::lock_guard lock(mutex_);
  follow_device(stereo.size() / 2);
  for (std::size_t start = 0; start < stereo.size(); start += 2 * BLOCK) {
    const auto block = stereo.subspan(start, std::min(2 * BLOCK, stereo.size() - start));
    std::erase_if(voices_, [&](Voice& voice) { return !add(voice, block); });
    limit(block);
  }
}

bool SoundMixer::asked() const {
  const std::lock_guard lock(mutex_);
  return clock_ && clock_->us() - asked_us_ < 1'000'000;
}

void SoundMixer::skip(double seconds) {
  const std::lock_guard lock(mutex_);
  std::erase_if(voices_, [seconds](Voice& voice) {
    voice.head.pass(seconds * static_cast<double>(voice.settings.pitch) * voice.head.sound().rate);
    return voice.ending || voice.head.over();
  });
}

}  // namespace zrv
