#include "client/screens/home_screen.h"

#include <gtest/gtest.h>

#include "client/player/player_activity.h"
#include "client/update/update_check.h"
#include "engine/sound/mixer.h"
#include "tests/client/services.h"
#include "tools/gallery/guest.h"

namespace zrv {
namespace {

class HomeScreenTest : public testing::Test {
 protected:
  HomeScreenTest() {
    for (const char* name : {"practice_setup", "settings", "whats_new"})
      navigator.set(name, [this, name] { opened = name; });
  }
  Button* button(const char* name) { return screen.ui.find<Button>(name); }

  TestServices services;
  Screen screen{{1280, 720}};
  ScreenFrame frame{screen.ui, services.all};
  Navigator navigator;
  Guest guest{services.loop, services.files, services.features};
  const ScreenKit kit{services.all, frame, navigator, guest.player};
  ZrvUpdateCheck updates{[](HttpRequest) { return Promise<HttpResponse>().future(); }, services.version};
  ZrvPlayerActivity activity{services.loop, guest.api, 1};
  std::string opened;
};

TEST_F(HomeScreenTest, KeepsAllButPlayingBehindOneButton) {
  HomeScreen home(kit, updates, activity);
  home.open();
  EXPECT_TRUE(button("Action_Practice vs bots")->has_focus());
  EXPECT_FALSE(button("Action_Settings")->on_screen());
  button("HomeMoreToggle")->activate();
  EXPECT_TRUE(button("Action_Settings")->has_focus());
  EXPECT_EQ(button("HomeMoreToggle")->text(), "More options · hide");
  button("Action_Settings")->activate();
  EXPECT_EQ(opened, "settings");
  button("HomeMoreToggle")->activate();
  EXPECT_TRUE(button("HomeMoreToggle")->has_focus());
  EXPECT_FALSE(button("Action_Settings")->on_screen());
}

TEST_F(HomeScreenTest, PutsWhatThereIsToDoFirst) {
  HomeScreen home(kit, updates, activity);
  home.open();
  const struct {
    Vec2i size;
    const char* first;
  } cases[] = {
      {{960, 600}, "Overview"}, {{959, 800}, "Actions"}, {{1280, 599}, "Actions"}, {{1280, 720}, "Overview"}};
  for (const auto& c : cases) {
    screen.ui.show_on({.pixels = c.size}, 1.0f);
    screen.ui.layout();
    EXPECT_EQ(screen.ui.find<Control>("HomeColumns")->controls().front()->name(), c.first) << c.size.x;
  }
}

TEST_F(HomeScreenTest, TheDemoHasNoNews) {
  services.features.brox_demo = true;
  HomeScreen home(kit, updates, activity);
  home.open();
  EXPECT_EQ(button("Action_What's new"), nullptr);
  EXPECT_NE(button("Action_Settings"), nullptr);
}

}  // namespace
}  // namespace zrv
