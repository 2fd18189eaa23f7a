#include <gtest/gtest.h>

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
