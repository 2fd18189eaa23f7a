// Reads the file of a sound bit by bit, from wherever it is asked to.
#pragma once

#include <cstddef>
#include <memory>
#include <span>
#include <string_view>

namespace zrv {

class SoundDecoder {
 public:
  // Takes Ogg Vorbis, WAV or MP3 with one or two channels; anything else has no frames. The bytes must
  // outlive it.
  explicit SoundDecoder(std::string_view bytes);
  ~SoundDecoder();

  int rate = 0;
  int channels = 0;
  std::size_t frames = 0;
  bool can_loop = true;  // not MP3, which has silence at its ends

  // Fills `samples`, both channels side by side, with the frames from there on. It is quickest where the last
  // call ended.
  void read(std::size_t from, std::span<float> samples);

 private:
  struct File;
  std::unique_ptr<File> file_;
  std::size_t next_ = 0;
};

}  // namespace zrv
