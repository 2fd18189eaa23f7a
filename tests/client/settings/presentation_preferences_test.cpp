#include "client/settings/presentation_preferences.h"

#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <limits>

#include "base/files.h"
#include "base/json.h"
#include "client/settings/live_presentation.h"
#include "engine/scene/scene_tree.h"
#include "engine/sound/mixer.h"
#include "tests/base/temporary_folder.h"

namespace zrv {
namespace {

constexpr PresentationValues CHOSEN{
    .quality_tier = QualityTier::medium,
    .master_volume = 0.35,
    .haptics_enabled = true,
    .ui = {.captions_enabled = false, .hud_scale = 1.5, .hud_opacity = 0.5, .reduced_motion = true}};

class PresentationPreferencesTest : public testing::Test {
 protected:
  Json stored() {
    return {{"schema_version", 1},       {"quality_tier", "Medium"}, {"master_volume", 1},
            {"captions_enabled", false}, {"hud_scale", 1.25},        {"hud_opacity", 0.5},
            {"reduced_motion", true},    {"haptics_enabled", true}};
  }

  TemporaryFolder folder;
  Files files{folder.path()};
  ZrvPresentationPreferences preferences{files};
};

TEST_F(PresentationPreferencesTest, RefusesRecordsThatAreNotWhole) {
  const struct {
    const char* key;
    Json value;
    std::string_view code;
  } cases[] = {
      {"schema_version", 2, "unsupported_version"}, {"schema_version", 1.0, "unsupported_version"},
      {"quality_tier", "Ultra", "invalid_quality"}, {"quality_tier", 1, "invalid_quality"},
      {"captions_enabled", 1, "invalid_boolean"},   {"haptics_enabled", nullptr, "invalid_boolean"},
      {"hud_scale", "1.5", "invalid_number"},       {"master_volume", 1.01, "volume_range"},
      {"hud_scale", 0.99, "hud_scale_range"},       {"hud_opacity", 0.49, "hud_opacity_range"},
      {"shadows", true, "invalid_fields"},
  };
  for (const auto& c : cases) {
    Json record = stored();
    record[c.key] = c.value;
    EXPECT_EQ(parse_presentation(record).code(), c.code) << c.key << " " << c.value;
  }
  EXPECT_EQ(parse_presentation(Json()).code(), "invalid_fields");
  Json renamed = stored();
  renamed.erase("hud_scale");
  renamed["scale"] = 1.0;
  EXPECT_EQ(parse_presentation(renamed).code(), "invalid_fields");
}

TEST_F(PresentationPreferencesTest, ReadsRecordsFromBeforeThereWereHaptics) {
  Json record = stored();
  record.erase("haptics_enabled");
  const auto read = parse_presentation(record);
  ASSERT_TRUE(read);
  EXPECT_FALSE(read->haptics_enabled);
  EXPECT_EQ(read->ui.hud_scale, 1.25);
  record["master_volume"] = 1.2;
  EXPECT_EQ(parse_presentation(record).code(), "volume_range");
}

TEST_F(PresentationPreferencesTest, KeepsWhatWasSaved) {
  EXPECT_EQ(preferences.load().code(), "settings_unavailable");
  EXPECT_EQ(preferences.values(), PresentationValues());
  ASSERT_TRUE(preferences.apply_and_save(CHOSEN));
  ZrvPresentationPreferences next_start(files);
  ASSERT_TRUE(next_start.load());
  EXPECT_EQ(next_start.values(), CHOSEN);
  PresentationValues loud = CHOSEN;
  loud.master_volume = std::numeric_limits<double>::quiet_NaN();
  EXPECT_EQ(preferences.apply_and_save(loud).code(), "volume_range");
  EXPECT_EQ(preferences.values(), CHOSEN);
}

TEST_F(PresentationPreferencesTest, DamagedFilesCostOnlyTheSettings) {
  for (const char* text : {"", "presentation", "[presentation]\npreferences={\"schema_version\":", "\xff\xfe",
                           "[presentation]\npreferences=[1,2]\n"}) {
    files.write(ZrvPresentationPreferences::FILE, text);
    EXPECT_FALSE(preferences.load()) << text;
    EXPECT_EQ(preferences.values(), PresentationValues());
  }
  EXPECT_TRUE(preferences.apply_and_save(CHOSEN)) << "the next save mends the file";
  EXPECT_TRUE(preferences.load());
}

TEST_F(PresentationPreferencesTest, OnlyAFileThatCannotBeWrittenStopsASave) {
  const std::string name(ZrvPresentationPreferences::FILE);
  files.write(name + ".tmp", "left by a crash");
  EXPECT_TRUE(preferences.apply_and_save(CHOSEN));
  files.remove(name);
  std::filesystem::create_directories(files.path(name) / "in the way");
  EXPECT_EQ(preferences.apply_and_save({}).code(), "storage_failed");
  EXPECT_EQ(preferences.values(), CHOSEN);
}

class LivePresentationTest : public testing::Test {
 protected:
  // How loud a steady sound comes out.
  float heard() {
    mixer.stop_all();
    mixer.play(sound);
    std::array<float, 2048> out{};
    mixer.mix(out);
    return out.back();
  }

  SoundPtr sound = [] {
    auto steady = std::make_shared<Sound>();
    steady->samples.assign(SoundMixer::RATE, 0.25f);
    return steady;
  }();
  SoundMixer mixer;
  LivePresentation live{mixer};
};

TEST_F(LivePresentationTest, ActsOnSoundAndOnWhoeverListens) {
  const float full = heard();
  ASSERT_GT(full, 0.0f);
  PresentationUi seen;
  const Connection connection = live.changed.connect([&] { seen = live.ui(); });
  live.apply({.master_volume = 0.5, .ui = {.reduced_motion = true}});
  EXPECT_NEAR(heard(), full * 0.5f, full * 0.01f);
  EXPECT_TRUE(seen.reduced_motion);
  live.apply({.master_volume = 0.0});
  EXPECT_EQ(heard(), 0.0f);
  EXPECT_FALSE(seen.reduced_motion);
}

TEST_F(LivePresentationTest, ActsOnTheWorldThatIsShown) {
  const float low = ZrvQualityProfiles::scale_for(QualityTier::low),
              medium = ZrvQualityProfiles::scale_for(QualityTier::medium);
  SceneTree tree;
  auto& world = tree.root().add<Stage>("World");
  EXPECT_TRUE(live.apply({.quality_tier = QualityTier::medium}));
  EXPECT_TRUE(live.show_world(world));
  EXPECT_EQ(world.quality.scale, medium);
  EXPECT_TRUE(live.apply({.quality_tier = QualityTier::low}));
  EXPECT_EQ(world.quality.scale, low);
  world.free_now();
  EXPECT_TRUE(live.apply({.quality_tier = QualityTier::medium})) << "for the next match";
}

}  // namespace
}  // namespace zrv
