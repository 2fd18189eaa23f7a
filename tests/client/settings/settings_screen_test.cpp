#include "client/settings/settings_screen.h"

#include <gtest/gtest.h>

#include "client/device/platform.h"
#include "client/input/volume_keys.h"
#include "client/narrator/narrator.h"
#include "engine/text/text_catalog.h"
#include "tests/client/settings/settings_fixture.h"
#include "tests/sim/resource_folder.h"
#include "tools/gallery/guest.h"

namespace zrv {
namespace {

struct PhoneWithVolumeKeys : ZrvPlatform {
  bool has_native_method(std::string_view name) const override { return name == "set_volume_capture"; }
};

struct Storage : MemorySessionStorage {
  bool encrypted() const override { return secure; }
  bool secure = false;
};

struct SettingsScreenTest : testing::Test, SettingsSet {
  std::string description() { return part<Label>("ScreenDescription").text(); }
  bool says(std::string_view words) { return description().find(words) != std::string::npos; }
  void open(ZrvPlatform* platform = nullptr) {
    Services all = services.all;
    all.platform = platform;
    settings.emplace(ScreenKit{all, frame, navigator, guest.player},
                     SettingsScreen::Parts{router, volume_keys, narrator, presentation});
    settings->open();
  }

  ScreenFrame frame{screen.ui, services.all};
  Navigator navigator;
  Storage storage;
  Guest guest{services.loop, services.files, services.features, &storage};
  VolumeKeys volume_keys{files, router, services.loop, services.features, {}};
  ZrvNarrator narrator{services.all};
  std::optional<SettingsScreen> settings;
};

TEST_F(SettingsScreenTest, NamesTheControlsOfWhatThePlayerHolds) {
  open();
  EXPECT_TRUE(description().starts_with("Move: WASD · Look: Mouse · Fire: Left mouse")) << description();
  part("keyboard_jump").activate();
  screen.key('J');
  EXPECT_TRUE(says("Jump: Space")) << "not yet";
  part("SaveControls").activate();
  EXPECT_TRUE(says("Jump: J")) << description();
  input.pad_added(3, "Xbox Controller");
  router.observe_event({.kind = InputEvent::Kind::pad_button, .device = 3, .code = 0, .pressed = true});
  open();
  EXPECT_TRUE(says("Fire: RT")) << description();
}

TEST_F(SettingsScreenTest, NamesAllControlsInThePlayersLanguage) {
  ResourceFolder folder;
  folder.write("Content/Texts/de.json", R"({"Jump": "Springen", "Medkit": "Verbandskasten"})");
  const std::string told = control_instructions(ZrvTextCatalog(folder.resources(), {"de"}), router);
  EXPECT_NE(told.find("Springen: Space"), std::string::npos) << told;
  EXPECT_NE(told.find("Verbandskasten: H"), std::string::npos) << told;
}

TEST_F(SettingsScreenTest, PromisesGuestsNoMoreThanTheDeviceDoes) {
  open();
  EXPECT_TRUE(says("Guest access is not saved on this runtime.")) << description();
  guest.player.identity_persisted = true;
  open();
  EXPECT_TRUE(says("Guest access is saved on this device.")) << description();
  storage.secure = true;
  open();
  EXPECT_TRUE(says("Guest access is encrypted on this device.")) << description();
}

// Also before he has been online in this run.
TEST_F(SettingsScreenTest, KnowsTheGuestOfLastTime) {
  constexpr const char* ID = "0f8fad5b-d9cb-469f-a165-70867728950e";
  ASSERT_TRUE(guest.api.configure("https://play.example"));
  ASSERT_TRUE(guest.sessions.save_session(
      guest.api.base_url(),
      {{"player_id", ID}, {"access_token", "a"}, {"refresh_token", "r"}, {"play_session_id", ID}}));
  open();
  EXPECT_TRUE(says("Guest access is saved on this device.")) << description();
}

TEST_F(SettingsScreenTest, OffersToSaveWhatIsUnsaved) {
  open();
  Button& save = part("Action_Save");
  EXPECT_FALSE(save.shown());
  part("invert_y").activate();
  part("Presentation_reduced_motion").activate();
  EXPECT_TRUE(save.shown());
  save.grab_focus();
  save.activate();
  EXPECT_TRUE(router.preferences.invert_y);
  EXPECT_TRUE(services.presentation.ui().reduced_motion);
  EXPECT_FALSE(save.shown());
  EXPECT_TRUE(part("Action_Back").has_focus());
}

TEST_F(SettingsScreenTest, ADoubleClickOnBackLosesNothingUnsaved) {
  bool left = false;
  navigator.set("home", [&] { left = true; });
  open();
  part("invert_y").activate();
  screen.frame();
  screen.tap(part("Action_Back"));
  screen.tap(part("Action_Back"));
  EXPECT_FALSE(left);
  screen.frame(1.5);
  screen.tap(part("Action_Back"));
  EXPECT_TRUE(left);
}

TEST_F(SettingsScreenTest, WhoHasSavedIsAskedNoMore) {
  bool left = false;
  navigator.set("home", [&] { left = true; });
  open();
  for (int i = 0; i < 2; ++i) {
    part("invert_y").activate();
    part("Action_Back").activate();
    EXPECT_EQ(part("Action_Back").text(), "Leave without saving");
    screen.frame(1.5);
    part("Action_Save").activate();
    EXPECT_EQ(part("Action_Back").text(), "Back");
  }
  EXPECT_FALSE(left);
}

TEST_F(SettingsScreenTest, TheNarratorFollowsAtOnce) {
  open();
  ASSERT_TRUE(part("NarratorToggle").on());
  part("NarratorToggle").activate();
  part("CleanCaptionsToggle").activate();
  EXPECT_FALSE(narrator.enabled());
  EXPECT_TRUE(narrator.clean_captions());
  open();
  EXPECT_FALSE(part("NarratorToggle").on());
}

TEST_F(SettingsScreenTest, OffersOnlyWhatThereIs) {
  open();
  EXPECT_FALSE(screen.ui.find("VolumeButtonsToggle"));
  EXPECT_FALSE(screen.ui.find("Action_Credits & licenses"));
  PhoneWithVolumeKeys phone;
  navigator.set("credits", [] {});
  open(&phone);
  EXPECT_TRUE(screen.ui.find("Action_Credits & licenses"));
  ASSERT_TRUE(part("VolumeButtonsToggle").on());
  part("VolumeButtonsToggle").activate();
  EXPECT_FALSE(volume_keys.volume_buttons_enabled());
}

}  // namespace
}  // namespace zrv
