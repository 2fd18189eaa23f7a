#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "assets/sound/catalogue.h"
#include "assets/sound/filters.h"
#include "assets/sound/loudness.h"
#include "assets/sound/ogg.h"
#include "assets/sound/sources.h"
#include "tests/assets/sound_files.h"

#include "project_paths.h"

namespace zrv::assets {
namespace {

const std::string AUDIO = std::string(ZRV_BUILD_DIR) + "/resources/Audio/";

// The largest bend between neighbouring samples from `from` on: a click stands out in it.
double bend(const Samples& sound, std::size_t from, std::size_t count) {
  double most = 0;
  const auto at = [&](std::size_t i) { return double(sound[i % sound.size()]); };
  for (std::size_t i = from; i < from + count; i++)
    most = std::max(most, std::abs(at(i) - 2 * at(i + 1) + at(i + 2)));
  return most;
}

double energy(const Samples& sound, double from, double to) {
  double sum = 0;
  for (std::size_t i = samples_in(from); i < std::min(samples_in(to), sound.size()); i++)
    sum += double(sound[i]) * sound[i];
  return sum;
}

TEST(Loudness, FollowsTheBroadcastScale) {
  // A full-scale tone near 1 kHz reads -3.01; half of it 6 less; the ear discounts deep tones.
  EXPECT_NEAR(loudness_of(sine(1, 997)), -3.01, 0.05);
  EXPECT_NEAR(loudness_of(scaled(sine(1, 997), 0.5)), -9.03, 0.05);
  EXPECT_LT(loudness_of(sine(1, 40)), -7);
  EXPECT_NEAR(loudness_of(levelled(sine(1, 300), -20)), -20, 0.2);
}

// Else the layers of a sound make a comb, and its takes are all alike.
TEST(Noise, OfNeighbouringSeedsIsUnrelated) {
  const Samples one = white_noise(0.2, 1), next = white_noise(0.2, 2);
  for (std::size_t late = 0; late < 40; late++) {
    double sum = 0;
    for (std::size_t i = late; i < one.size(); i++) sum += one[i] * next[i - late];
    EXPECT_LT(std::abs(sum), 0.1 * energy(one, 0, 0.2)) << late;
  }
}

TEST(SoundFiles, DecodeCleanAndAsLoudAsMeant) {
  for (const Sound& sound : sound_catalogue()) {
    SCOPED_TRACE(sound.id);
    const SoundFile file = read_sound(AUDIO + std::string(sound.id) + ".ogg");
    ASSERT_EQ(file.rate, RATE);
    Samples both = scaled(file.channels[0], 1.0 / double(file.channels.size()));
    if (file.channels.size() > 1) mix(both, file.channels[1], 0, 0.5);
    EXPECT_NEAR(loudness_of(both), sound.loudness, 2);
    for (const Samples& channel : file.channels) {
      EXPECT_LT(peak_of(channel), 1) << "clips";
      double sum = 0;
      for (float s : channel) sum += s;
      EXPECT_LT(std::abs(sum / double(channel.size())), 0.01) << "offset";
      if (sound.loops)
        EXPECT_LT(bend(channel, channel.size() - 4, 6), 1.5 * bend(channel, 0, channel.size()))
            << "clicks when it repeats";
      else
        EXPECT_LT(std::abs(channel.back()), 0.02) << "is cut off";
    }
    // What answers an action has to be heard at once.
    const bool swells = sound.loops || sound.id == "grenade_throw";
    EXPECT_TRUE(swells || energy(both, 0, 0.06) > 0.01 * energy(both, 0, 1)) << "starts late";
  }
}

TEST(SoundFiles, HoldNothingElse) {
  std::set<std::string> known, found;
  for (const Sound& sound : sound_catalogue()) known.insert(std::string(sound.id) + ".ogg");
  for (const auto& entry : std::filesystem::directory_iterator(AUDIO))
    if (entry.is_regular_file()) found.insert(entry.path().filename());
  EXPECT_EQ(found, known);
}

// Whoever plays a machine gun restarts the sound at the first shot in its last quarter second.
TEST(SoundFiles, MachineGunsKeepTheirBeatAcrossTheRestart) {
  for (const char* id : {"mounted_mg_fire", "belt_mg_fire"}) {
    const Samples burst = read_sound(AUDIO + id + ".ogg").channels.at(0);
    ASSERT_GT(seconds_of(burst), 2);
    const double restart = std::ceil((seconds_of(burst) - 0.25) * 15) / 15;
    EXPECT_GT(restart - (seconds_of(burst) - 0.25), 0.02) << "a frame's delay would skip a beat";
    for (int shot = 0; shot < 30; shot++)
      EXPECT_GT(energy(burst, shot / 15.0, shot / 15.0 + 0.02),
                energy(burst, shot / 15.0 + 0.04, shot / 15.0 + 0.06))
          << shot;
  }
}

TEST(SoundFiles, GunsDiffer) {
  // Brightness of the first tenth of a second, in which one tells guns apart.
  const auto brightness = [](const char* id) {
    const Samples shot = lasting(read_sound(AUDIO + id + ".ogg").channels.at(0), 0.1);
    return energy(high_pass(shot, 1500), 0, 0.1) / energy(shot, 0, 0.1);
  };
  EXPECT_GT(brightness("sidearm"), 1.3 * brightness("rifle"));
  EXPECT_GT(brightness("rifle"), 1.3 * brightness("shotgun_blast"));
}

TEST(SoundFiles, ComeOutTheSameEveryTime) {
  const Sound& shot = sound_catalogue()[0];
  EXPECT_EQ(ogg(finished(shot), 0.5), ogg(finished(shot), 0.5));
}

}  // namespace
}  // namespace zrv::assets
