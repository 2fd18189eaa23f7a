#include "engine/sound/device.h"

#include <SDL.h>

#include <string>

#include "base/log.h"
#include "engine/window/page.h"

namespace zrv {

namespace {

#ifdef __EMSCRIPTEN__
constexpr std::uint16_t BUFFER_FRAMES = 2048;  // a browser fills it between two frames
#else
constexpr std::uint16_t BUFFER_FRAMES = 1024;  // 23 ms
#endif

void fill(void* mixer, Uint8* out, int bytes) {
  static_cast<SoundMixer*>(mixer)->mix(
      {reinterpret_cast<float*>(out), static_cast<std::size_t>(bytes) / sizeof(float)});
}

}  // namespace

std::unique_ptr<SoundDevice> SoundDevice::open(SoundMixer& mixer) {
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
    log_error(std::string("No sound: ") + SDL_GetError());
    return nullptr;
  }
  SDL_AudioSpec spec{};
  spec.freq = SoundMixer::RATE;
  spec.format = AUDIO_F32SYS;
  spec.channels = 2;
  spec.samples = BUFFER_FRAMES;
  spec.callback = fill;
  spec.userdata = &mixer;
  const SDL_AudioDeviceID id = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
  if (id == 0) {
    log_error(std::string("No sound: ") + SDL_GetError());
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return nullptr;
  }
  SDL_PauseAudioDevice(id, 0);
  return std::unique_ptr<SoundDevice>(new SoundDevice(id, mixer));
}

bool SoundDevice::plays() const {
#ifdef __EMSCRIPTEN__
  return page::plays_sound();
#else
  return mixer_.asked();
#endif
}

bool SoundDevice::lost() const {
  return SDL_GetAudioDeviceStatus(id_) == SDL_AUDIO_STOPPED;
}

SoundDevice::~SoundDevice() {
  SDL_CloseAudioDevice(id_);  // waits for the callback
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace zrv
