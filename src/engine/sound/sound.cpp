#include "engine/sound/sound.h"

#include <chrono>
#include <utility>

#include "base/log.h"
#include "base/random.h"
#include "base/resources.h"
#include "engine/sound/decoder.h"

namespace zrv {

namespace {

constexpr int LONG_SECONDS = 4;

}  // namespace

SoundPtr decode_sound(std::string bytes) {
  SoundDecoder file(bytes);
  if (file.frames == 0) return nullptr;
  auto sound = std::make_shared<Sound>();
  sound->rate = file.rate;
  sound->channels = file.channels;
  sound->can_loop = file.can_loop;
  if (file.frames > static_cast<std::size_t>(LONG_SECONDS * file.rate)) {
    sound->file_frames = file.frames;
    sound->file = std::move(bytes);
  } else {
    std::vector<float> samples(file.frames * static_cast<std::size_t>(file.channels));
    file.read(0, samples);
    sound->samples.assign(samples.begin(), samples.end());
  }
  return sound;
}

SoundPtr Sounds::load_sound(const std::string& id, SoundPtr fallback) {
  for (const char* ending : {".ogg", ".wav", ".mp3"})
    if (SoundPtr sound = load("Audio/" + id + ending)) return sound;
  return fallback;
}

SoundPtr Sounds::load_take(const std::string& id, Random& random) {
  std::vector<SoundPtr> takes{load_sound(id)};
  while (SoundPtr next = load_sound(id + "_" + std::to_string(takes.size() + 1))) takes.push_back(next);
  return takes[static_cast<std::size_t>(random.whole(0, static_cast<std::int64_t>(takes.size()) - 1))];
}

SoundPtr Sounds::looping(SoundPtr sound) {
  if (sound && sound->can_loop) sound->loops = true;
  return sound;
}

SoundPtr Sounds::read(const Resources& files, const std::string& path) {
  auto bytes = files.read(path);
  if (!bytes) return nullptr;
  SoundPtr sound = decode_sound(std::move(*bytes));
  if (!sound) log_error("Damaged sound " + path);
  return sound;
}

SoundPtr Sounds::load(const std::string& path) {
  const bool known = loaded_.contains(path) || (!reading_ahead() && loaded_.contains(path));
  SoundPtr& sound = loaded_[path];
  if (!known) sound = read(files_, path);
  return sound;
}

void Sounds::look_again() {
  std::erase_if(loaded_, [](const auto& entry) { return !entry.second; });
}

void Sounds::read_ahead([[maybe_unused]] std::vector<std::string> paths) {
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
