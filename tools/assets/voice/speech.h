// Text to speech. One statistical voice speaks for everybody; its throat, pitch and temper are turned into
// other people's.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "assets/sound/samples.h"

namespace zrv::assets {

struct Speaker {
  double throat = 0.45;   // the voice's own length; more is a longer one, so a bigger person
  double half_tones = 0;  // higher or lower than the voice's own pitch
  double temper = 1;      // how far the melody goes up, times that of a calm reader
  double pace = 1;
};

struct Phrase {
  std::string text;
  Speaker speaker;
};

// Speaks the phrases, in their order. Empty when speech cannot be made here, which stderr explains.
// Intermediate files go to `scratch`.
std::vector<Samples> spoken(const std::vector<Phrase>& phrases, const std::filesystem::path& scratch);

}  // namespace zrv::assets
