// Adds up all voices into one stereo signal. Knows no device: whoever plays the signal asks for it, which may
// happen on another thread than the game's.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "engine/sound/ears.h"
#include "engine/sound/playhead.h"

namespace zrv {

class Clock;

// The narrator has a bus of his own, so that everything else can step back while he speaks.
enum class SoundBus : std::uint8_t { game, narrator };

struct VoiceSettings {
  float volume_db = 0.0f;
  float pitch = 1.0f;
  SoundBus bus = SoundBus::game;
  std::optional<SoundPlace> place;  // unset: the same in both ears
};

enum class VoiceId : std::uint32_t { none = 0 };

class SoundMixer {
 public:
  static constexpr int RATE = 44100;
  static constexpr std::size_t MAX_VOICES = 64;  // one more silences the quietest, loops last
  static constexpr float SILENCE_DB = -80.0f;

  // Starts a voice; the answer is no voice when there is no sound.
  VoiceId play(const SoundPtr& sound, const VoiceSettings& settings = {}, double from_seconds = 0.0);
  // Fades the voice out, so that nothing clicks; guns that fire on and on need 20 to 30 ms. `playing` is
  // false at once.
  void stop(VoiceId voice, double fade_seconds = 0.0);
  void stop_all();
  void change(VoiceId voice, const VoiceSettings& settings);
  bool playing(VoiceId voice) const;
  double position_seconds(VoiceId voice) const;

  // The device asks for much at once. With a clock, which outlives the mixer, voices start as far apart as
  // they were played, or guns would fire unevenly; without one all start with what is mixed next.
  void set_clock(const Clock& clock);
  void set_listener(const Vec3f& position, const Vec3f& right);
  void set_master(float volume_db, bool muted);
  // How far the game's bus steps back for the narrator, who keeps his loudness.
  void set_duck_db(float db);
  // While the world stands still, what sounds there on and on is silent.
  void set_still(bool still);

  // Fills the span with the next samples, left and right side by side.
  void mix(std::span<float> stereo);
  // Whether somebody has asked for samples within the last second, by the clock.
  bool asked() const;
  // Lets time pass where nobody listens.
  void skip(double seconds);

 private:
  struct Voice {
    VoiceId id = VoiceId::none;
    Playhead head;
    VoiceSettings settings;
    Ears gain{};
    Ears last{};           // samples, after what is too high was taken from them
    std::size_t wait = 0;  // blocks until it starts, or until it begins to end
    bool fresh = true;     // starts at its full gain: an attack is no click
    bool ending = false;
    std::size_t fade = 0;  // frames that are left of its end
  };

  const Voice* find(VoiceId id) const;
  void follow_device(std::size_t frames);
  std::size_t blocks_to_wait() const;
  Arrival wanted(const Voice& voice) const;
  static Ears fading(Voice& voice, std::size_t frames);
  void drop_quietest();
  bool add(Voice& voice, std::span<float> stereo);
  void limit(std::span<float> stereo);

  mutable std::mutex mutex_;
  std::vector<Voice> voices_;
  std::uint32_t last_id_ = 0;
  const Clock* clock_ = nullptr;
  std::int64_t asked_us_ = 0;  // when the device wanted the last samples,
  std::size_t asked_for_ = 0;  // and how many frames of them
  Listener listener_;
  float master_ = 1.0f;
  float duck_db_ = 0.0f;
  bool still_ = false;
  float limit_ = 1.0f;  // the gain that keeps everything together below full scale
};

float gain_of_db(float db);

}  // namespace zrv
