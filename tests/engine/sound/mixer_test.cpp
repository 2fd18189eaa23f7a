#include "engine/sound/mixer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "engine/scene/scene_tree.h"
#include "engine/sound/player.h"

namespace zrv {
namespace {

SoundPtr tone(double seconds, float level = 0.5f, double hertz = 0.0) {
  auto sound = std::make_shared<Sound>();
  sound->samples.resize(static_cast<std::size_t>(seconds * sound->rate));
  for (std::size_t i = 0; i < sound->samples.size(); ++i)
    sound->samples[i] =
        level * static_cast<float>(std::cos(6.283185 * hertz * static_cast<double>(i) / sound->rate));
  return sound;
}

std::vector<float> mixed(SoundMixer& mixer, double seconds) {
  std::vector<float> stereo(2 * static_cast<std::size_t>(seconds * SoundMixer::RATE));
  mixer.mix(stereo);
  return stereo;
}

struct Ears {
  float left, right;
};
Ears heard(SoundMixer& mixer) {
  const std::vector<float> stereo = mixed(mixer, 0.02);
  return {stereo[stereo.size() - 2], stereo.back()};
}

VoiceSettings at(const Vec3f& position, float unit = 10.0f, float max = 50.0f) {
  return {.place = SoundPlace{position, unit, max}};
}

TEST(SoundMixer, TellsWhereAndHowFar) {
  const struct {
    const char* name;
    Vec3f position;
    float left, right;
  } cases[] = {{"ahead at its own distance", {0, 0, -10}, 0.1f, 0.1f},
               {"twice as far", {0, 0, -20}, 0.05f, 0.05f},
               {"right", {10, 0, 0}, 0.033f, 0.1375f},
               {"left", {-10, 0, 0}, 0.1375f, 0.033f},
               {"in the ear", {0, 0, -0.1f}, 0.1413f, 0.1413f},
               {"half faded", {0, 0, -45}, 0.0111f, 0.0111f},
               {"out of reach", {0, 0, -51}, 0.0f, 0.0f}};
  for (const auto& c : cases) {
    SoundMixer mixer;
    mixer.play(tone(1, 0.1f), at(c.position));
    const Ears ears = heard(mixer);
    EXPECT_NEAR(ears.left, c.left, 0.001f) << c.name;
    EXPECT_NEAR(ears.right, c.right, 0.001f) << c.name;
  }
}

float loudest(SoundMixer& mixer) {
  const std::vector<float> stereo = mixed(mixer, 0.1);
  return *std::ranges::max_element(stereo);
}

// How much of a high tone arrives in the ear that hears it better.
float clear(const Vec3f& position) {
  SoundMixer mixer;
  mixer.play(tone(1, 0.1f, 7000.0), {.place = SoundPlace{position, 1000.0f, 1000.0f}});
  mixed(mixer, 0.01);
  return loudest(mixer);
}

TEST(SoundMixer, IsDullerFromAfarAndFromBehind) {
  EXPECT_LT(clear({0, 0, -50}), 0.7f * clear({0, 0, -5}));
  EXPECT_LT(clear({0, 0, 20}), 0.8f * clear({0, 0, -20}));
}

TEST(SoundMixer, StaysBelowFullScaleAndBecomesLoudAgain) {
  SoundMixer mixer;
  const VoiceId quiet = mixer.play(tone(4, 0.1f, 100.0));
  for (int i = 0; i < 20; ++i) mixer.play(tone(0.1, 0.8f, 300.0));
  EXPECT_LT(loudest(mixer), 1.0f);
  EXPECT_LT(loudest(mixer), 0.03f) << "all steps back together";
  mixed(mixer, 2.0);
  EXPECT_NEAR(loudest(mixer), 0.1f, 0.001f);
  EXPECT_TRUE(mixer.playing(quiet));
}

TEST(SoundMixer, StopsChangesAndMovesWithoutClicks) {
  SoundMixer mixer;
  const VoiceId voice = mixer.play(tone(1), at({0, 0, -10}));
  std::vector<float> all = mixed(mixer, 0.02);
  const auto go_on = [&] {
    const std::vector<float> more = mixed(mixer, 0.02);
    all.insert(all.end(), more.begin(), more.end());
  };
  mixer.change(voice, at({10, 0, 0}));
  go_on();
  mixer.set_master(-20, false);
  go_on();
  mixer.stop(voice);
  EXPECT_FALSE(mixer.playing(voice));
  go_on();
  EXPECT_EQ(all.back(), 0.0f);
  for (std::size_t i = 2; i < all.size(); ++i) ASSERT_LT(std::abs(all[i] - all[i - 2]), 0.01f) << i;
}

TEST(SoundMixer, FadesOutForAsLongAsItIsTold) {
  SoundMixer mixer;
  mixer.stop(mixer.play(tone(1)), 0.03);
  EXPECT_EQ(heard(mixer).left, 0.0f) << "it had not begun";
  const VoiceId gun = mixer.play(tone(1, 0.6f));
  mixed(mixer, 0.01);
  mixer.stop(gun, 0.03);
  EXPECT_NEAR(heard(mixer).left, 0.2f, 0.001f);
  EXPECT_EQ(heard(mixer).left, 0.0f);
}

// A shot every 100 ms, at a device that asks for `frames` at once: when each is heard, in seconds.
std::vector<double> shots_heard(int frames) {
  ManualClock clock;
  SoundMixer mixer;
  mixer.set_clock(clock);
  std::vector<double> heard;
  double mixed_until = 0.0;
  for (int ms = 0; ms < 2000; ++ms, clock.advance_ms(1)) {
    for (; ms * 0.001 >= mixed_until; mixed_until += static_cast<double>(frames) / SoundMixer::RATE) {
      std::vector<float> stereo(2 * static_cast<std::size_t>(frames));
      mixer.mix(stereo);
      const auto first = std::ranges::find_if(stereo, [](float v) { return v != 0.0f; });
      if (first != stereo.end())
        heard.push_back(mixed_until + static_cast<double>(first - stereo.begin()) / 2 / SoundMixer::RATE);
    }
    if (ms % 100 == 0) mixer.play(tone(0.001));
  }
  return heard;
}

TEST(SoundMixer, GunsFireEvenlyHoweverMuchIsMixedAtOnce) {
  for (const int frames : {1024, 2048}) {
    const std::vector<double> heard = shots_heard(frames);
    ASSERT_EQ(heard.size(), 20u);
    for (std::size_t i = 1; i < heard.size(); ++i)
      EXPECT_NEAR(heard[i] - heard[i - 1], 0.1, 0.01) << frames << " frames at once";
  }
}

TEST(SoundMixer, ASoundThatBeginsAnewLeavesNoHole) {
  ManualClock clock;
  SoundMixer mixer;
  mixer.set_clock(clock);
  SoundVoice gun(mixer, tone(1, 0.2f), {});
  gun.play();
  mixed(mixer, 0.02);
  for (int i = 0; i < 10; ++i) {
    clock.advance_ms(15);
    gun.play();
    clock.advance_ms(5);
    EXPECT_GT(std::ranges::min(mixed(mixer, 0.02)), 0.19f) << i;
  }
}

TEST(SoundMixer, EndsLoopsAndKeepsItsPitch) {
  SoundMixer mixer;
  const VoiceId once = mixer.play(tone(0.1));
  const SoundPtr loop = tone(0.1);
  loop->loops = true;
  const VoiceId forever = mixer.play(loop, {.pitch = 2.0f});
  mixed(mixer, 0.12);
  EXPECT_FALSE(mixer.playing(once));
  EXPECT_TRUE(mixer.playing(forever));
  EXPECT_NEAR(mixer.position_seconds(forever), 0.04, 0.001);
}

TEST(SoundMixer, WithoutAnybodyListeningSoundsPassBy) {
  SoundMixer mixer;
  const VoiceId once = mixer.play(tone(0.1), {.pitch = 0.5f});
  const SoundPtr loop = tone(0.1);
  loop->loops = true;
  const VoiceId forever = mixer.play(loop);
  mixer.skip(0.15);
  EXPECT_TRUE(mixer.playing(once));
  EXPECT_NEAR(mixer.position_seconds(forever), 0.05, 0.001);
  mixer.skip(0.1);
  EXPECT_FALSE(mixer.playing(once));
  EXPECT_TRUE(mixer.playing(forever));
}

// A suspended device doesn't, and nothing else tells of it.
TEST(SoundMixer, KnowsWhetherItIsAsked) {
  ManualClock clock;
  SoundMixer mixer;
  mixer.set_clock(clock);
  mixed(mixer, 0.02);
  EXPECT_TRUE(mixer.asked());
  clock.advance_ms(1500);
  EXPECT_FALSE(mixer.asked());
  mixed(mixer, 0.02);
  EXPECT_TRUE(mixer.asked());
}

TEST(SoundMixer, TheQuietestMakesRoom) {
  SoundMixer mixer;
  const VoiceId quiet = mixer.play(tone(1), {.volume_db = -30});
  std::vector<VoiceId> loud;
  for (std::size_t i = 0; i < SoundMixer::MAX_VOICES; ++i) loud.push_back(mixer.play(tone(1)));
  EXPECT_FALSE(mixer.playing(quiet));
  EXPECT_TRUE(std::ranges::all_of(loud, [&](VoiceId id) { return mixer.playing(id); }));
  const std::vector<float> sum = mixed(mixer, 0.02);
  EXPECT_LE(*std::ranges::max_element(sum), 1.0f);
}

// Nobody would start it again when the player comes near.
TEST(SoundMixer, ADistantLoopOutlivesShots) {
  SoundMixer mixer;
  const SoundPtr music = tone(1);
  music->loops = true;
  const VoiceId distant = mixer.play(music, at({0, 0, -90}));
  for (std::size_t i = 0; i < 2 * SoundMixer::MAX_VOICES; ++i) mixer.play(tone(1));
  EXPECT_TRUE(mixer.playing(distant));
}

TEST(SoundMixer, OthersStepBackForTheNarrator) {
  SoundMixer mixer;
  mixer.set_duck_db(6);
  mixer.play(tone(1, 0.1f));
  EXPECT_NEAR(heard(mixer).left, 0.05f, 0.001f);
  mixer.stop_all();
  mixed(mixer, 0.02);
  mixer.play(tone(1, 0.1f), {.bus = SoundBus::narrator});
  EXPECT_NEAR(heard(mixer).left, 0.1f, 0.001f);
}

TEST(SoundMixer, LoopsInTheWorldAreSilentWhileItStandsStill) {
  const VoiceSettings here{.place = SoundPlace{}};
  for (const bool loops : {false, true}) {
    SoundMixer mixer;
    const SoundPtr sound = tone(1, 0.1f);
    sound->loops = loops;
    mixer.play(sound, here);
    mixer.set_still(true);
    EXPECT_EQ(heard(mixer).left > 0.0f, !loops);
    mixer.set_still(false);
    mixed(mixer, 0.02);
    EXPECT_GT(heard(mixer).left, 0.0f);
  }
}

TEST(SoundPlayer, FollowsItsNodeTellsItsEndAndFallsSilentWhenItGoes) {
  SoundMixer mixer;
  SceneTree tree;
  auto& player = tree.root().add<SoundPlayer3D>("horn", mixer);
  int ends = 0;
  const Connection connection = player.finished.connect([&] { ++ends; });
  player.voice.sound = tone(0.05, 0.1f);
  player.set_position({-10, 0, 0});
  player.play();
  EXPECT_GT(heard(mixer).left, 0.1f);
  player.set_position({10, 0, 0});
  tree.frame(0.01);
  EXPECT_GT(heard(mixer).right, 0.1f);
  mixed(mixer, 0.1);
  tree.frame(0.01);
  tree.frame(0.01);
  EXPECT_EQ(ends, 1);

  player.voice.sound = tone(5, 0.1f);
  player.play();
  player.free_later();
  tree.free_marked();
  mixed(mixer, 0.5);
  EXPECT_EQ(heard(mixer).right, 0.0f);
}

TEST(SoundPlayer, MayGoWithItsSound) {
  SoundMixer mixer;
  SceneTree tree;
  for (const SoundPtr& sound : {tone(0.05, 0.1f), SoundPtr()}) {
    const NodeRef<SoundPlayer> cue = &tree.root().add<SoundPlayer>("cue", mixer, sound);
    cue->frees_itself = true;
    cue->voice.play();
    tree.frame(0.01);
    tree.free_marked();
    EXPECT_EQ(bool(cue), sound != nullptr) << "what has no sound ends at once";
    mixed(mixer, 0.1);
    tree.frame(0.01);
    tree.free_marked();
    EXPECT_FALSE(cue);
  }
}

}  // namespace
}  // namespace zrv
