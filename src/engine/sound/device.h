// The loudspeaker: plays what a mixer adds up.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/sound/mixer.h"

namespace zrv {

class SoundDevice {
 public:
  // The mixer must outlive it. Null on a machine without sound; the log says why.
  static std::unique_ptr<SoundDevice> open(SoundMixer& mixer);
  ~SoundDevice();
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

  // Whether anything is heard. Not while a browser keeps the page silent, nor while the system has suspended
  // the device: nothing is mixed then.
  bool plays() const;
  // The sound server has ended or the device was unplugged: a new one has to be opened.
  bool lost() const;

 private:
  SoundDevice(std::uint32_t id, const SoundMixer& mixer) : id_(id), mixer_(mixer) {}
  std::uint32_t id_;
  [[maybe_unused]] const SoundMixer& mixer_;  // browsers tell by themselves
};

}  // namespace zrv
