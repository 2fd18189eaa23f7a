#include "engine/sound/sound.h"

#include <sndfile.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>

#include "base/log.h"
#include "base/resources.h"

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

struct Close {
  void operator()(SNDFILE* file) const { sf_close(file); }
};

}  // namespace

SoundPtr decode_sound(std::string_view bytes) {
  SF_VIRTUAL_IO io{memory_size, memory_seek, memory_read, nullptr, memory_tell};
  Memory memory{bytes};
  SF_INFO info{};
  const std::unique_ptr<SNDFILE, Close> file(sf_open_virtual(&io, SFM_READ, &info, &memory));
  if (!file || info.channels < 1 || info.channels > 2 || info.samplerate <= 0 || info.frames <= 0 ||
      info.frames > LONGEST_SECONDS * info.samplerate)
    return nullptr;
  auto sound = std::make_shared<Sound>();
  sound->rate = info.samplerate;
  sound->channels = info.channels;
  sound->can_loop = (info.format & SF_FORMAT_TYPEMASK) != SF_FORMAT_MPEG;
  sound->samples.reserve(static_cast<std::size_t>(info.frames * info.channels));
  std::array<float, 4096> part;
  while (const sf_count_t count = sf_read_float(file.get(), part.data(), part.size()))
    sound->samples.insert(sound->samples.end(), part.begin(), part.begin() + count);
  return sound->samples.empty() ? nullptr : sound;
}

SoundPtr Sounds::load_sound(const std::string& id, SoundPtr fallback) {
  for (const char* ending : {".ogg", ".wav", ".mp3"})
    if (SoundPtr sound = load("Audio/" + id + ending)) return sound;
  return fallback;
}

SoundPtr Sounds::looping(SoundPtr sound) {
  if (sound && sound->can_loop) sound->loops = true;
  return sound;
}

SoundPtr Sounds::read(const Resources& files, const std::string& path) {
  const auto bytes = files.read(path);
  if (!bytes) return nullptr;
  SoundPtr sound = decode_sound(*bytes);
  if (!sound) log_error("Damaged sound " + path);
  return sound;
}

SoundPtr Sounds::load(const std::string& path) {
  const bool known = loaded_.contains(path) || (!reading_ahead() && loaded_.contains(path));
  SoundPtr& sound = loaded_[path];
  if (!known) sound = read(files_, path);
  return sound;
}

void Sounds::read_ahead(std::vector<std::string> paths) {
#ifndef __EMSCRIPTEN__
  if (reading_ahead()) return;
  std::erase_if(paths, [this](const std::string& path) { return loaded_.contains(path); });
  ahead_ = std::async(std::launch::async, [&files = files_, paths = std::move(paths)] {
    Loaded read_now;
    for (const std::string& path : paths) read_now[path] = read(files, path);
    return read_now;
  });
#endif
}

bool Sounds::reading_ahead() {
  if (!ahead_.valid()) return false;
  if (ahead_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
  loaded_.merge(ahead_.get());
  return false;
}

}  // namespace zrv
