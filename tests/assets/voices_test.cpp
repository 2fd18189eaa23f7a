#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "assets/sound/loudness.h"
#include "base/files.h"
#include "base/json.h"
#include "client/narrator/voice_lines.h"
#include "tests/assets/sound_files.h"

#include "project_paths.h"

namespace zrv::assets {
namespace {

const std::string RESOURCES = std::string(ZRV_BUILD_DIR) + "/resources/";

Json events_of(const std::string& file) {
  return field(*parse_json(*read_file(std::string(ZRV_SOURCE_DIR) + "/assets/Content/" + file)), "events");
}

void expect_speech(const std::string& path, const std::string& text, double loudness) {
  SCOPED_TRACE(path);
  const SoundFile file = read_sound(RESOURCES + path);
  ASSERT_EQ(file.channels.size(), 1u);
  const Samples voice = sped(file.channels[0], double(file.rate) / RATE);
  const double letters_a_second = double(text.size()) / seconds_of(voice);
  EXPECT_TRUE(letters_a_second > 8 && letters_a_second < 30) << letters_a_second;
  EXPECT_LT(seconds_of(voice), 4.5) << "the moment has passed before the line ends";
  EXPECT_NEAR(loudness_of(voice), loudness, 2);
  EXPECT_LT(peak_of(voice), 1);
}

// Half tones between the lowest and the highest twentieth of what has a pitch.
double melody_of(const SoundFile& file) {
  const Samples& voice = file.channels.at(0);
  const std::size_t window = std::size_t(file.rate) / 25;
  std::vector<double> pitches;
  for (std::size_t at = 0; at + 2 * window < voice.size(); at += window / 2) {
    const auto alike = [&](std::size_t lag) {
      double both = 0, now = 0, then = 0;
      for (std::size_t i = at; i < at + window; i++) {
        both += voice[i] * voice[i + lag];
        now += voice[i] * voice[i];
        then += voice[i + lag] * voice[i + lag];
      }
      return now < 0.002 * double(window) ? 0 : both / std::sqrt(now * then + 1e-9);
    };
    double best = 0.85;
    std::size_t period = 0;
    for (std::size_t lag = std::size_t(file.rate) / 330; lag < std::size_t(file.rate) / 85; lag++)
      if (const double now = alike(lag); now > 1.03 * best) best = now, period = lag;
    if (period) pitches.push_back(12 * std::log2(double(file.rate) / double(period)));
  }
  std::sort(pitches.begin(), pitches.end());
  return pitches.empty() ? 0 : pitches[pitches.size() * 19 / 20] - pitches[pitches.size() / 20];
}

TEST(Voices, AnnouncerCallsOutAndDoesNotRead) {
  double sum = 0;
  const char* lines[] = {"first_blood_1", "multikill_3_1", "lead_taken_1", "low_time_2", "win_1", "win_2"};
  for (const char* line : lines)
    sum += melody_of(read_sound(RESOURCES + "Art/Audio/Narrator/" + line + ".ogg"));
  EXPECT_GT(sum / double(std::size(lines)), 8) << "a reader's melody spans five half tones";
}

TEST(Voices, SpeakEveryLine) {
  const Json events = events_of("narrator-lines.json");
  for (const auto& [event, lines] : events.items())
    for (std::size_t i = 0; i < lines.size(); i++)
      expect_speech("Art/Audio/Narrator/" + event + "_" + std::to_string(i + 1) + ".ogg", lines[i], -14);
  for (const VoiceLine& line : VOICE_LINES)
    expect_speech("Audio/Voices/" + std::string(line.role) + "/" + std::string(line.id) + ".ogg",
                  std::string(line.text), line.role == "snitch" ? -14 : -18);
}

TEST(Voices, AnnouncerKnowsEveryEvent) {
  const char* asked[] = {"match_start",   "low_time",      "first_blood",   "multikill_2",  "multikill_3",
                         "killstreak_5",  "killstreak_10", "revenge",       "grenade_kill", "snitch_ours",
                         "snitch_theirs", "homies_ours",   "homies_theirs", "driveby_ours", "driveby_theirs",
                         "hero_ours",     "hero_theirs",   "ready_snitch",  "ready_homies", "ready_driveby",
                         "ready_hero",    "capture",       "capture_lost",  "lead_taken",   "lead_lost",
                         "win",           "lose",          "draw",          "rpg_pickup",   "shoes_pickup",
                         "dual_pickup",   "heavy_pickup"};
  const Json lines = events_of("narrator-lines.json");
  for (const char* event : asked) EXPECT_FALSE(field(lines, event).empty()) << event;
  EXPECT_EQ(lines.size(), std::size(asked));
}

// The demo shares the recordings, so its captions must say what is heard.
TEST(Voices, DemoCaptionsMatchTheVoicesItPlays) {
  const Json full = events_of("narrator-lines.json"), demo = events_of("demo-narrator-lines.json");
  for (const char* event : {"shoes_pickup", "dual_pickup"}) EXPECT_EQ(field(full, event), field(demo, event));
}

}  // namespace
}  // namespace zrv::assets
