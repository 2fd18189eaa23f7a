// A decoded sound, shared by everybody who plays it.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace zrv {

class Resources;

struct Sound {
  int rate = 44100;
  int channels = 1;            // 1 or 2
  std::vector<float> samples;  // -1 to 1, both channels side by side
  bool can_loop = true;        // not for MP3, which has silence at its ends
  bool loops = false;

  std::size_t frames() const { return samples.size() / static_cast<std::size_t>(channels); }
  double seconds() const { return static_cast<double>(frames()) / rate; }
};
using SoundPtr = std::shared_ptr<Sound>;

// Ogg Vorbis, WAV or MP3. Null for anything else.
SoundPtr decode_sound(std::string_view bytes);

// Sounds of the shipped content by logical path, each read once.
class Sounds {
 public:
  explicit Sounds(const Resources& files) : files_(files) {}

  // Null when the file is missing or damaged; a missing sound is silence, never an error.
  SoundPtr load(const std::string& path);

 private:
  const Resources& files_;
  std::unordered_map<std::string, SoundPtr> loaded_;
};

}  // namespace zrv
