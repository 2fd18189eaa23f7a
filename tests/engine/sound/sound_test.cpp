#include "engine/sound/sound.h"

#include <gtest/gtest.h>

#include <set>

#include "base/random.h"
#include "engine/scene/scene_tree.h"
#include "engine/sound/player.h"
#include "tests/sim/resource_folder.h"

namespace zrv {
namespace {

using namespace std::string_literals;

// A WAV file that lasts so many frames.
std::string wav(char frames) {
  return "RIFF"s + char(36 + 2 * frames) + "\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0"s +
         "\x44\xac\0\0\x88\x58\1\0\2\0\x10\0data"s + char(2 * frames) + "\0\0\0"s +
         std::string(static_cast<std::size_t>(2 * frames), '\1');
}

TEST(Sound, RefusesWhatIsNone) {
  EXPECT_FALSE(decode_sound(""));
  EXPECT_FALSE(decode_sound("OggS and then nothing of the kind"));
}

class SoundsTest : public testing::Test {
 protected:
  SoundsTest() {
    folder.write("Audio/horn.wav", wav(3));
    folder.write("Audio/horn.mp3", wav(5));
    folder.write("Audio/damaged.ogg", "nothing");
    folder.write("Audio/damaged.mp3", wav(7));
  }
  ResourceFolder folder;
  Sounds sounds{folder.resources()};
};

TEST_F(SoundsTest, TakesTheFirstFileOfThatNameThatSounds) {
  const SoundPtr fallback = std::make_shared<Sound>();
  ASSERT_TRUE(sounds.load_sound("horn"));
  EXPECT_EQ(sounds.load_sound("horn", fallback)->frames(), 3u);
  EXPECT_EQ(sounds.load_sound("damaged", fallback)->frames(), 7u);
  EXPECT_EQ(sounds.load_sound("bell", fallback), fallback);
  EXPECT_EQ(sounds.load_sound("bell"), nullptr);
}

TEST_F(SoundsTest, TakesTurnUpAllAndNoOthers) {
  for (const char* name : {"step", "step_2", "step_3", "step_5"})
    folder.write("Audio/" + std::string(name) + ".wav", wav(static_cast<char>(std::string(name).back())));
  Random random(1);
  std::set<SoundPtr> heard;
  for (int i = 0; i < 100; ++i) heard.insert(sounds.load_take("step", random));
  EXPECT_EQ(heard,
            std::set({sounds.load_sound("step"), sounds.load_sound("step_2"), sounds.load_sound("step_3")}));
  EXPECT_EQ(sounds.load_take("bell", random), nullptr);
}

TEST_F(SoundsTest, WhatIsReadAheadIsTheSameForEverybody) {
  const SoundPtr horn = sounds.load_sound("horn");
  sounds.read_ahead({"Audio/horn.wav", "Audio/horn.mp3", "Audio/missing.ogg"});
  while (sounds.reading_ahead()) {
  }
  EXPECT_EQ(sounds.load_sound("horn"), horn);
  EXPECT_EQ(sounds.load("Audio/horn.mp3")->frames(), 5u);
  EXPECT_EQ(sounds.load("Audio/missing.ogg"), nullptr);
}

TEST_F(SoundsTest, ALoopBeginsOnceItsFileHasCome) {
  SoundMixer mixer;
  SceneTree tree;
  auto& night = tree.root().add<SoundLoop>("Night", mixer, sounds, "night", VoiceSettings{});
  night.start();
  tree.frame(0.1);
  folder.write("Audio/night.wav", wav(9));
  EXPECT_FALSE(night.voice.playing());
  sounds.look_again();
  tree.frame(0.1);
  EXPECT_TRUE(night.voice.playing());
  EXPECT_TRUE(night.voice.sound->loops);
  night.end(0.0);
  tree.frame(0.1);
  EXPECT_FALSE(night.voice.playing());
}

TEST_F(SoundsTest, LoopingHoldsForEverybodyButMp3) {
  const SoundPtr horn = Sounds::looping(sounds.load_sound("horn"));
  EXPECT_TRUE(horn->loops);
  EXPECT_EQ(sounds.load_sound("horn"), horn);
  const SoundPtr mp3 = std::make_shared<Sound>();
  mp3->can_loop = false;
  EXPECT_FALSE(Sounds::looping(mp3)->loops);
  EXPECT_EQ(Sounds::looping(nullptr), nullptr);
}

}  // namespace
}  // namespace zrv
