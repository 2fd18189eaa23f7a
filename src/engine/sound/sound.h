// A sound, shared by everybody who plays it.
#pragma once

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace zrv {

class Random;
class Resources;

// A number from -1 to 1 in two bytes: hundreds of sounds stay in memory.
class Sample {
 public:
  Sample(float value = 0.0f)
      : steps_(static_cast<std::int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * STEPS))) {}
  operator float() const { return static_cast<float>(steps_) / STEPS; }

 private:
  static constexpr float STEPS = 32767.0f;
  std::int16_t steps_;
};

struct Sound {
  int rate = 44100;
  int channels = 1;             // 1 or 2
  std::vector<Sample> samples;  // both channels side by side; none of a long sound,
  std::string file;             // which is decoded while it plays
  std::size_t file_frames = 0;
  bool can_loop = true;             // not for MP3, which has silence at its ends
  std::atomic<bool> loops = false;  // may be turned on while the mixer plays it

  std::size_t frames() const {
    return file.empty() ? samples.size() / static_cast<std::size_t>(channels) : file_frames;
  }
  double seconds() const { return static_cast<double>(frames()) / rate; }
};
using SoundPtr = std::shared_ptr<Sound>;

// Decodes Ogg Vorbis, WAV or MP3. Null for anything else.
SoundPtr decode_sound(std::string bytes);

// Sounds of the shipped content, each read once.
class Sounds {
 public:
  explicit Sounds(const Resources& files) : files_(files) {}

  // The sound effect of that name: "rifle", "Voices/driver/roll_1". A missing sound is silence, never an
  // error.
  SoundPtr load_sound(const std::string& id, SoundPtr fallback = nullptr);
  // One of the effect's takes at random: "footstep", "footstep_2", "footstep_3"... What is heard all the time
  // never sounds like a machine.
  SoundPtr load_take(const std::string& id, Random& random);
  // The same sound, which from now on loops for everybody who plays it. MP3 stays as it is.
  static SoundPtr looping(SoundPtr sound);

  // Loads a file by its logical path. Null when it is missing or damaged.
  SoundPtr load(const std::string& path);
  // Asks for missing files again: they may have come.
  void look_again();

  // Reads the files on a thread of its own. Whoever wants one before that is done reads it himself. In
  // browsers everybody does.
  void read_ahead(std::vector<std::string> paths);
  bool reading_ahead();

 private:
  using Loaded = std::unordered_map<std::string, SoundPtr>;
  static SoundPtr read(const Resources& files, const std::string& path);

  const Resources& files_;
  Loaded loaded_;
  std::future<Loaded> ahead_;
};

}  // namespace zrv
