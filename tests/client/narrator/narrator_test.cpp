/*
 * Drives a narrator node through a scene tree with a hand-turned clock and mixer, and checks which
 * lines it speaks, in what order and with which caption. The fixture writes line tables into a
 * temporary folder; record() adds recordings, start() puts a narrator into the tree and listens to
 * its signal. A test then alternates say() or character_line() with run() and compares told and
 * caption. The length of a recording decides how long the next line has to wait, so the seconds
 * given to run() are chosen just below or above it.
 */
#include "client/narrator/narrator.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/scene/scene_tree.h"
#include "tests/base/temporary_folder.h"
#include "tests/client/services.h"

namespace zrv {
namespace {

// Silence of that length. Sounds are known by their content, whatever their names.
std::string wave(double seconds) {
  constexpr std::uint32_t RATE = 8000;
  // The cast cuts off a partial sample before the doubling, so the data holds whole 16-bit
  // samples: 3.0 seconds give 24000 samples and 48000 bytes.
  const auto bytes = static_cast<std::uint32_t>(seconds * RATE) * 2;
  // The four dots fill the place of the RIFF size, which isn't worked out here.
  std::string file = "RIFF....WAVEfmt ";
  // Appends the lowest byte first, as WAV wants it: 8000 is 0x1F40 and becomes 40 1F 00 00. The
  // shift binds tighter than the &, so no more brackets are needed.
  const auto add = [&file](std::uint32_t value, int size) {
    for (int i = 0; i < size; ++i) file += static_cast<char>(value >> (8 * i) & 255);
  };
  // The 16 bytes of the format: PCM, one channel, samples per second, bytes per second, bytes per
  // sample frame, bits per sample.
  add(16, 4), add(1, 2), add(1, 2), add(RATE, 4), add(2 * RATE, 4), add(2, 2), add(16, 2);
  file += "data";
  add(bytes, 4);
  return file + std::string(bytes, '\0');
}

struct NarratorTest : testing::Test {
  NarratorTest() {
    // Two entries are malformed on purpose: the number 3 among the shoes, and "odd", which has a
    // string where a list belongs. What stands in square brackets is left out of the caption.
    write("Content/narrator-lines.json", R"({"events": {
      "revenge": ["Payback!"], "first_blood": ["First one.", "[claps] One down."], "multikill_2": ["Two."],
      "killstreak_5": ["Five."], "shoes_pickup": ["Fresh damn kicks.", "New shoes.", 3], "capture": ["Ours."],
      "lead_taken": ["In front."], "low_time": ["One minute."], "odd": "no list"}})");
    write("Content/demo-narrator-lines.json",
          R"({"events": {"first_blood": ["First."], "shoes_pickup": ["Kicks."]}})");
    services.files = Resources({folder.path()});
  }
  void write(const std::string& name, const std::string& text) { write_file(folder.path() / name, text); }
  void record(const std::string& line, double seconds = 3.0) {
    // The number at the end of a recording's name counts the event's texts from 1, so
    // first_blood_2 belongs to "[claps] One down."
    write("Art/Audio/Narrator/" + line + ".ogg", wave(seconds));
  }
  // Files and features have to be set before this call if the narrator is to find them from its
  // beginning. told isn't emptied here, so a second narrator would go on with the same list.
  ZrvNarrator& start() {
    auto& narrator = tree.root().add<ZrvNarrator>(services.all);
    heard_ = narrator.line_started.connect([this](const std::string& id, const std::string& text) {
      told.push_back(id);
      caption = text;
    });
    return narrator;
  }
  void run(double seconds) {
    constexpr double STEP = 0.025;
    // Rounding matters, as a quotient such as 2.9 / 0.025 may end up just below 116 and lose a
    // step if it were cut off. Clock and mixer move first, so that the nodes see the new time in
    // their frame.
    for (int i = 0; i < static_cast<int>(std::lround(seconds / STEP)); ++i) {
      services.clock.advance_ms(25);
      services.mixer.skip(STEP);
      tree.frame(STEP);
    }
  }

  // Members go in reverse order: first the connection, then the tree with its narrators, then the
  // services they were given, and the folder last.
  TemporaryFolder folder;
  TestServices services;
  SceneTree tree;
  std::vector<std::string> told;
  std::string caption;

 private:
  Connection heard_;
};
using Told = std::vector<std::string>;

// Only the second of two texts has a recording, and it is made after the narrator has started. The
// choice falls on the text that can be heard.
TEST_F(NarratorTest, HisRecordingsMayComeLaterThanHe) {
  ZrvNarrator& narrator = start();
  record("first_blood_2");
  EXPECT_TRUE(narrator.say("first_blood"));
  EXPECT_EQ(caption, "One down.");
}

TEST_F(NarratorTest, WhatMattersMostComesFirst) {
  for (const char* line : {"low_time_1", "first_blood_1", "killstreak_5_1"}) record(line);
  ZrvNarrator& narrator = start();
  EXPECT_TRUE(narrator.say("one_minute")) << "another name for low_time";
  run(0.1);
  // say() returns true for a line that only waits. Three are asked for behind low_time but two
  // places exist, so lead_taken is lost, and first_blood later overtakes the earlier capture.
  EXPECT_TRUE(narrator.say("lead_taken"));
  EXPECT_TRUE(narrator.say("capture"));
  EXPECT_TRUE(narrator.say("first_blood"));
  EXPECT_EQ(told, Told{"low_time"});
  EXPECT_TRUE(narrator.say("killstreak_5"));
  EXPECT_EQ(told, (Told{"low_time", "killstreak_5"})) << "cuts in";
  // The killstreak recording lasts 3 seconds, so after 2.9 nothing new may have begun. Six more
  // seconds are enough for first_blood, also 3 seconds long, and for capture after it.
  run(2.9);
  EXPECT_EQ(told.size(), 2u);
  run(6.0);
  EXPECT_EQ(told, (Told{"low_time", "killstreak_5", "first_blood", "capture"})) << "two may wait";
}

// No recordings exist here, so a line is only a caption, and capture replaces it after a second
// instead of waiting. An event without an entry in the table still has a text of its own, but an
// entry of the wrong type is refused.
TEST_F(NarratorTest, ACaptionWithoutAVoiceHoldsNobodyUp) {
  ZrvNarrator& narrator = start();
  narrator.say("revenge");
  run(1.0);
  EXPECT_TRUE(narrator.say("capture"));
  EXPECT_EQ(told.back(), "capture");
  run(1.3);
  EXPECT_TRUE(narrator.say("driveby_theirs"));
  EXPECT_EQ(caption, "Enemy drive-by! Get off the street!") << "no line is written for it";
  EXPECT_FALSE(narrator.say("odd"));
}

TEST_F(NarratorTest, SaysNothingTwiceAndLeavesPausesBeforeSmallNews) {
  ZrvNarrator& narrator = start();
  EXPECT_TRUE(narrator.say("first_blood"));
  EXPECT_TRUE(narrator.say("first_blood")) << "as often as it happens";
  EXPECT_TRUE(narrator.say("revenge"));
  // Counted from the first call, capture is refused at 1.5 seconds and taken at 2.4. revenge, said
  // at 0, is still refused at 7.4 seconds, which clear() doesn't change, and is taken again at
  // 8.1.
  run(1.5);
  EXPECT_FALSE(narrator.say("capture")) << "right after another line";
  run(0.9);
  EXPECT_TRUE(narrator.say("capture"));
  run(5.0);
  EXPECT_FALSE(narrator.say("revenge"));
  narrator.clear();
  EXPECT_FALSE(narrator.say("revenge")) << "in the next match, too";
  run(0.7);
  EXPECT_TRUE(narrator.say("revenge"));
}

TEST_F(NarratorTest, RecordingsTakeTurns) {
  record("first_blood_1", 0.1);
  record("first_blood_2", 0.1);
  record("multikill_2_1", 0.1);
  ZrvNarrator& narrator = start();
  Told captions;
  // Each recording is over after 0.1 seconds, so none is left speaking when the next is asked for.
  // Which of the two begins is left open, hence the comparison of captions with each other.
  for (int i = 0; i < 4; ++i) {
    narrator.say("first_blood");
    captions.push_back(caption);
    run(0.2);
  }
  EXPECT_NE(captions[0], captions[1]);
  EXPECT_EQ(captions[0], captions[2]);
  EXPECT_EQ(captions[1], captions[3]);
  EXPECT_EQ(std::ranges::count(captions, "One down."), 2);
}

TEST_F(NarratorTest, EverythingElseStepsBackWhileHeSpeaks) {
  record("revenge_1", 1.0);
  ZrvNarrator& narrator = start();
  const auto tone = std::make_shared<Sound>();
  // A constant tone makes any sample a measure of the volume, and as the voice itself is silence,
  // it adds nothing to what heard() returns.
  tone->samples.assign(44100, 0.1f);
  tone->loops = true;
  services.mixer.play(tone);
  const auto heard = [this] {
    std::vector<float> stereo(2 * 1024);
    services.mixer.mix(stereo);
    return stereo.back();
  };
  narrator.say("revenge");
  run(0.2);
  // 0.0447 is 0.1 lowered by 7 dB: 0.1 * 10^(-7/20). At 1.1 seconds the voice is over but the tone
  // is still on its way up, and at 1.6 it is back at 0.1.
  EXPECT_NEAR(heard(), 0.0447f, 0.001f);
  run(0.9);
  EXPECT_LT(heard(), 0.09f);
  run(0.5);
  EXPECT_NEAR(heard(), 0.1f, 0.001f);
  narrator.clear();
  // Long enough for revenge to be allowed again; otherwise the next say() would be refused and
  // nothing would be lowered.
  run(10.0);
  narrator.say("revenge");
  run(0.2);
  // No time passes between the removal and the measurement, so the volume has to be given back by
  // take_out() itself and not by later frames.
  narrator.take_out();
  EXPECT_NEAR(heard(), 0.1f, 0.001f) << "he took it along";
}

TEST_F(NarratorTest, KeepsWhatThePlayerHasChosen) {
  record("revenge_1");
  ZrvNarrator& narrator = start();
  narrator.say("revenge");
  // capture waits behind the 3 seconds of revenge. Switching the narrator off has to empty the
  // queue as well, or it would be told within the next ten seconds.
  narrator.say("capture");
  narrator.set_clean_captions(true);
  narrator.set_enabled(false);
  run(10.0);
  EXPECT_EQ(told, Told{"revenge"}) << "the other no longer waits";
  EXPECT_FALSE(narrator.say("low_time"));
  EXPECT_FALSE(narrator.character_line(VOICE_LINES[0]));

  // A second narrator gets no settings from the test, yet starts switched off and hides the word
  // in the caption, so both choices were stored by the first.
  ZrvNarrator& later = start();
  EXPECT_FALSE(later.enabled());
  later.set_enabled(true);
  later.say("shoes_pickup");
  EXPECT_EQ(caption, "Fresh d*** kicks.");
}

TEST_F(NarratorTest, TheDemoVoicesOnlyWhatIsPickedUp) {
  record("first_blood_1");
  record("shoes_pickup_1");
  services.features.brox_demo = true;
  ZrvNarrator& narrator = start();
  narrator.say("shoes_pickup");
  narrator.say("first_blood");
  EXPECT_EQ(told, Told{"shoes_pickup"}) << "its voice is heard, so the other waits";
  // Just over the 3 seconds of the shoes' recording, after which the waiting line gets its turn.
  run(3.1);
  EXPECT_EQ(told.back(), "first_blood");
}

TEST_F(NarratorTest, PeopleOfTheCallInsSpeakFromWhereTheyAre) {
  write("Audio/Voices/driver/roll_1.ogg", wave(1.0));
  record("low_time_1");
  ZrvNarrator& narrator = start();
  auto& car = tree.root().add<Node3D>("Car");
  narrator.say("low_time");
  // With a node to speak from, the line starts at once although low_time is still being spoken,
  // and the sound hangs below the car as a child. It is gone after its one second, once
  // free_marked() has run; a line without a recording adds no child.
  EXPECT_TRUE(narrator.character_line(VOICE_LINES[0], &car)) << "beside the announcer";
  EXPECT_EQ(told.back(), "voice_driver_roll_1");
  EXPECT_EQ(caption, "DRIVE-BY: " + std::string(VOICE_LINES[0].text));
  ASSERT_EQ(car.children().size(), 1u);
  run(1.1);
  tree.free_marked();
  EXPECT_TRUE(car.children().empty());
  EXPECT_TRUE(narrator.character_line(VOICE_LINES[1], &car)) << "a caption only";
  EXPECT_TRUE(car.children().empty());
}

TEST_F(NarratorTest, WhoIsOnThePhoneLetsTheAnnouncerFinish) {
  record("low_time_1", 1.0);
  ZrvNarrator& narrator = start();
  narrator.say("low_time");
  // Without a node the line shares the announcer's turn: true means that it waits. It starts
  // between 0.9 and 1.1 seconds, when the recording of one second ends.
  EXPECT_TRUE(narrator.character_line(VOICE_LINES[0]));
  run(0.9);
  EXPECT_EQ(told, Told{"low_time"});
  run(0.2);
  EXPECT_EQ(told, (Told{"low_time", "voice_driver_roll_1"}));
}

TEST_F(NarratorTest, NobodyRepeatsHimOnThePhone) {
  record("snitch_theirs_1", 1.0);
  // Replaces the table that the fixture wrote, so it has to come before start().
  write("Content/narrator-lines.json", R"({"events": {"snitch_theirs": ["They know."]}})");
  ZrvNarrator& narrator = start();
  Random random(1);
  const VoiceLine& warning = *pick_line("snitch", "theirs", random);
  narrator.say("snitch_theirs");
  // The announcer has just told the same event, so the call is dropped and not queued: two seconds
  // later told still has one entry. When say() refuses the event as too soon, the same phone line
  // is spoken after all.
  narrator.character_line(warning);
  run(2.0);
  EXPECT_EQ(told, Told{"snitch_theirs"});
  EXPECT_FALSE(narrator.say("snitch_theirs")) << "too soon, so it is told on the phone";
  narrator.character_line(warning);
  EXPECT_EQ(told.back(), "voice_snitch_theirs_1");
}

}  // namespace
}  // namespace zrv
