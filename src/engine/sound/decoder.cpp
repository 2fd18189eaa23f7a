#include "engine/sound/decoder.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>

namespace zrv {

namespace {

constexpr sf_count_t LONGEST_SECONDS = 600;  // damaged headers claim hours

// What libsndfile reads from in place of a file.
struct Memory {
  std::string_view bytes;
  sf_count_t at = 0;

  sf_count_t size() const { return static_cast<sf_count_t>(bytes.size()); }
};

sf_count_t memory_size(void* user) {
  return static_cast<Memory*>(user)->size();
}
sf_count_t memory_tell(void* user) {
  return static_cast<Memory*>(user)->at;
}

sf_count_t memory_seek(sf_count_t offset, int whence, void* user) {
  auto& memory = *static_cast<Memory*>(user);
  const sf_count_t base = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? memory.at : memory.size();
  memory.at = std::clamp<sf_count_t>(base + offset, 0, memory.size());
  return memory.at;
}

sf_count_t memory_read(void* out, sf_count_t count, void* user) {
  auto& memory = *static_cast<Memory*>(user);
  const sf_count_t got = std::min(count, memory.size() - memory.at);
  std::memcpy(out, memory.bytes.data() + memory.at, static_cast<std::size_t>(got));
  memory.at += got;
  return got;
}

}  // namespace

struct SoundDecoder::File {
  explicit File(std::string_view bytes) : memory{bytes} {
    SF_VIRTUAL_IO io{memory_size, memory_seek, memory_read, nullptr, memory_tell};
    handle = sf_open_virtual(&io, SFM_READ, &info, &memory);
  }
  ~File() { sf_close(handle); }
  File(const File&) = delete;
  File& operator=(const File&) = delete;

  bool good() const {
    return handle && info.channels >= 1 && info.channels <= 2 && info.samplerate > 0 && info.frames > 0 &&
           info.frames <= LONGEST_SECONDS * info.samplerate;
  }

  Memory memory;
  SF_INFO info{};
  SNDFILE* handle = nullptr;
};

SoundDecoder::SoundDecoder(std::string_view bytes) : file_(std::make_unique<File>(bytes)) {
  if (!file_->good()) return;
  const SF_INFO& info = file_->info;
  rate = info.samplerate;
  channels = info.channels;
  frames = static_cast<std::size_t>(info.frames);
  can_loop = (info.format & SF_FORMAT_TYPEMASK) != SF_FORMAT_MPEG;
}

SoundDecoder::~SoundDecoder() = default;

void SoundDecoder::read(std::size_t from, std::span<float> samples) {
  const auto wanted = static_cast<sf_count_t>(samples.size()) / channels;
  if (from != next_) sf_seek(file_->handle, static_cast<sf_count_t>(from), SEEK_SET);
  next_ = from + static_cast<std::size_t>(wanted);
  const sf_count_t got = std::max<sf_count_t>(sf_readf_float(file_->handle, samples.data(), wanted), 0);
  std::fill(samples.begin() + got * channels, samples.end(), 0.0f);  // what a damaged file lacks
}

}  // namespace zrv
