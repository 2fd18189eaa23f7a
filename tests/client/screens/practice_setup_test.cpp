#include "client/screens/practice_setup.h"

#include <gtest/gtest.h>

#include "engine/sound/mixer.h"
#include "engine/ui/label.h"
#include "tests/client/services.h"
#include "tools/gallery/guest.h"

namespace zrv {
namespace {

struct PracticeSetupTest : testing::Test {
  TestServices services;
  Screen screen{{1280, 720}};
  ScreenFrame frame{screen.ui, services.all};
  Navigator navigator;
  Guest guest{services.loop, services.files, services.features};
  const ZrvMaps maps{services.files};
  std::optional<PracticeChoice> started;
  PracticeSetup setup{
      {services.all, frame, navigator, guest.player}, maps, [this](const auto& choice) { started = choice; }};
};

TEST_F(PracticeSetupTest, SaysWhatIsChosenAndStartsIt) {
  const auto button = [&](const char* name) -> Button& { return *screen.ui.find<Button>(name); };
  const auto says = [&](std::string_view words) {
    return screen.ui.find<Label>("ScreenDescription")->text().find(words) != std::string::npos;
  };

  setup.open_practice_setup();
  EXPECT_TRUE(button("Practice_turf").has_focus());
  EXPECT_EQ(button("Practice_turf").text(), "● Turf War · 4v4 · Hold the corners, stack points.");
  EXPECT_EQ(button("PracticeStart").text(), "Start · Turf War on The Block");
  EXPECT_TRUE(says("Win: Hold zones and lead when time runs out · Match length 5 min."));

  button("Practice_ffa").activate();
  EXPECT_TRUE(button("Practice_ffa").on());
  EXPECT_FALSE(button("Practice_turf").on());
  EXPECT_TRUE(says("Win: First to 20 eliminations · Match length 8 min."));
  button("PracticeMap_block").activate();
  EXPECT_TRUE(button("PracticeStart").has_focus());

  setup.open_practice_setup();
  EXPECT_TRUE(button("Practice_ffa").has_focus()) << "the choice is kept";
  button("PracticeStart").activate();
  ASSERT_TRUE(started);
  EXPECT_EQ(started->mode, Mode::ffa);
  EXPECT_EQ(started->map, "block");
}

TEST_F(PracticeSetupTest, ShowsTheChosenMap) {
  setup.open_practice_setup();
  const Control& places = *screen.ui.find<Control>("Places");
  const Control* last = places.controls().front();
  for (const std::string& map : maps.ids()) {
    if (map == maps.ids().front()) continue;
    screen.ui.find<Button>("PracticeMap_" + map)->activate();
    ASSERT_EQ(places.controls().size(), 2u) << map << " appears over the last one";
    for (int i = 0; i < 30; ++i) {
      screen.tree.frame(1.0 / 60.0);
      screen.tree.free_marked();
    }
    ASSERT_EQ(places.controls().size(), 1u) << map;
    EXPECT_NE(places.controls().front(), last) << map;
    last = places.controls().front();
  }
}

}  // namespace
}  // namespace zrv
