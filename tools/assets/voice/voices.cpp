// The announcer and the people of the call-ins.
#include <cstdio>
#include <string>

#include "assets/groups.h"
#include "assets/sound/filters.h"
#include "assets/sound/loudness.h"
#include "assets/sound/ogg.h"
#include "assets/voice/speech.h"
#include "base/files.h"
#include "base/json.h"
#include "client/narrator/voice_lines.h"

namespace zrv::assets {
namespace {

// clang-format off
//                         throat half tones temper pace
constexpr Speaker ANNOUNCER{0.475, -2.0,      2.60,  1.12};
constexpr Speaker DRIVER{   0.540, -9.0,      1.40,  1.08};
constexpr Speaker SNITCH{   0.515, -6.0,      0.90,  1.12};
constexpr Speaker HOMIE{    0.530, -6.5,      1.25,  1.08};
// clang-format on

// Speech without the silence that it begins and ends with. A "D" begins before it is loud, and is a "R"
// without its beginning.
Samples trimmed(const Samples& sound) {
  constexpr double BREATH = 0.04;
  const double quiet = 0.01 * peak_of(sound);
  std::size_t first = 0, last = sound.size();
  while (first < last && std::abs(sound[first]) < quiet) first++;
  while (last > first && std::abs(sound[last - 1]) < quiet) last--;
  first -= std::min(first, samples_in(BREATH));
  return faded(Samples(sound.begin() + long(first), sound.begin() + long(last)), 0.003, 0.03);
}

// Compression would lift every hiss to the height of the vowels.
Samples softer_s(Samples voice) {
  const Samples hiss = high_pass(voice, 4800);
  mix(voice, hiss, 0, -1);
  mix(voice, compressed(hiss, -34, 5, 0.001, 0.03));
  return voice;
}

// A voice close to the microphone of a street party, with the street behind it. Any more of the street, or a
// quicker compressor, and half of the words are lost.
Samples on_the_mic(Samples voice) {
  voice = high_pass(scaled(std::move(voice), 0.5 / peak_of(voice)), 95);
  voice = softer_s(peak_eq(peak_eq(std::move(voice), 190, -3), 2900, 9));
  voice = high_shelf(std::move(voice), 3600, -8);
  voice = saturated(compressed(std::move(voice), -18, 2.5, 0.012, 0.09), 1.2);
  mix(voice, echo_of(high_pass(voice, 300), {.nearest = 7, .tail = 0.45, .bright = 3500}), 0, 0.05);
  return faded(std::move(voice), 0, 0.1);
}

Samples shouted(Samples voice) {
  voice = high_pass(scaled(std::move(voice), 0.6 / peak_of(voice)), 140);
  voice = compressed(softer_s(peak_eq(std::move(voice), 2300, 5)), -20, 3, 0.01, 0.08);
  return faded(saturated(std::move(voice), 1.6), 0, 0.02);
}

Samples on_the_phone(Samples voice) {
  voice = low_pass(high_pass(scaled(std::move(voice), 0.6 / peak_of(voice)), 350, 0.9), 3200, 0.9);
  return faded(saturated(compressed(std::move(voice), -24, 4, 0.004, 0.1), 2.6), 0, 0.02);
}

struct Take {
  std::string path;
  Phrase phrase;
  Samples (*treatment)(Samples);
  double loudness;
};

std::vector<Take> all_takes() {
  std::vector<Take> takes;
  const auto text = read_file(std::string(ZRV_SOURCE_DIR) + "/assets/Content/narrator-lines.json");
  const Json lines = text ? parse_json(*text).value_or(Json()) : Json();
  for (const auto& [event, variants] : field(lines, "events").items()) {
    int number = 1;
    for (const Json& line : variants)
      takes.push_back({"Art/Audio/Narrator/" + event + "_" + std::to_string(number++) + ".ogg",
                       {line.get<std::string>(), ANNOUNCER},
                       on_the_mic,
                       -14});
  }
  for (const VoiceLine& line : VOICE_LINES) {
    const bool driver = line.role == "driver", snitch = line.role == "snitch";
    takes.push_back({"Audio/Voices/" + std::string(line.role) + "/" + std::string(line.id) + ".ogg",
                     {std::string(line.text), driver   ? DRIVER
                                              : snitch ? SNITCH
                                                       : HOMIE},
                     snitch ? on_the_phone : shouted,
                     snitch ? -14.0 : -18.0});  // who shouts from a place is made louder there
  }
  return takes;
}

}  // namespace

void make_voices(Output& out) {
  const std::vector<Take> takes = all_takes();
  std::vector<Phrase> phrases;
  for (const Take& take : takes) phrases.push_back(take.phrase);
  const std::vector<Samples> raw = spoken(phrases, out.root() / "../speech");
  if (raw.empty()) return out.fail();
  // Speech has next to nothing above 8 kHz.
  constexpr int HALF = 2;
  for (std::size_t i = 0; i < takes.size(); i++) {
    const Samples voice = sped(levelled(takes[i].treatment(trimmed(raw[i])), takes[i].loudness), HALF);
    out.write(takes[i].path, ogg(std::span(&voice, 1), 0.3, RATE / HALF));
  }
}

}  // namespace zrv::assets
