// What the game ships is Ogg Vorbis, and that is all the browser build reads.
#include <algorithm>

#include "engine/sound/decoder.h"

#define STB_VORBIS_NO_STDIO
#define STB_VORBIS_NO_PUSHDATA_API
#include <stb/stb_vorbis.h>

namespace zrv {

namespace {

constexpr unsigned LONGEST_SECONDS = 600;  // damaged headers claim hours

}  // namespace

struct SoundDecoder::File {
  explicit File(std::string_view bytes)
      : vorbis(stb_vorbis_open_memory(reinterpret_cast<const unsigned char*>(bytes.data()),
                                      static_cast<int>(bytes.size()), nullptr, nullptr)) {}
  ~File() { stb_vorbis_close(vorbis); }
  File(const File&) = delete;
  File& operator=(const File&) = delete;

  stb_vorbis* vorbis;
};

SoundDecoder::SoundDecoder(std::string_view bytes) : file_(std::make_unique<File>(bytes)) {
  if (!file_->vorbis) return;
  const stb_vorbis_info info = stb_vorbis_get_info(file_->vorbis);
  const unsigned length = stb_vorbis_stream_length_in_samples(file_->vorbis);
  if (info.channels < 1 || info.channels > 2 || info.sample_rate == 0 ||
      length > LONGEST_SECONDS * info.sample_rate)
    return;
  rate = static_cast<int>(info.sample_rate);
  channels = info.channels;
  frames = length;
}

SoundDecoder::~SoundDecoder() = default;

void SoundDecoder::read(std::size_t from, std::span<float> samples) {
  if (from != next_) stb_vorbis_seek(file_->vorbis, static_cast<unsigned>(from));
  next_ = from + samples.size() / static_cast<std::size_t>(channels);
  std::size_t at = 0;
  while (at < samples.size()) {
    const int got = stb_vorbis_get_samples_float_interleaved(file_->vorbis, channels, samples.data() + at,
                                                             static_cast<int>(samples.size() - at));
    if (got <= 0) break;
    at += static_cast<std::size_t>(got * channels);
  }
  // A damaged file ends in silence.
  std::fill(samples.begin() + static_cast<std::ptrdiff_t>(at), samples.end(), 0.0f);
}

}  // namespace zrv
