// Sound files as a player's device decodes them.
#pragma once

#include <sndfile.h>

#include <string>
#include <vector>

#include "assets/sound/samples.h"

namespace zrv::assets {

struct SoundFile {
  int rate = 0;  // 0 when it cannot be read
  std::vector<Samples> channels;
};

inline SoundFile read_sound(const std::string& path) {
  SF_INFO info{};
  SNDFILE* file = sf_open(path.c_str(), SFM_READ, &info);
  if (!file) return {};
  std::vector<float> all(std::size_t(info.frames * info.channels));
  const sf_count_t read = sf_readf_float(file, all.data(), info.frames);
  sf_close(file);
  SoundFile out{info.samplerate, std::vector<Samples>(std::size_t(info.channels))};
  for (std::size_t i = 0; i < std::size_t(read * info.channels); i++)
    out.channels[i % out.channels.size()].push_back(all[i]);
  return out;
}

}  // namespace zrv::assets
