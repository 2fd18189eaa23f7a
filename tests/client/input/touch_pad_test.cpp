#include "client/input/touch_pad.h"

#include <gmock/gmock.h>

#include "engine/ui/button.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct TouchPadTest : testing::Test {
  TouchPadTest() {
    pad.set_rect({{0, 300}, {300, 300}});
    screen.ui.layout();
    pad.hear(pad.axis_changed,
             [this](const Vec2f& axis) { heard.push_back(glm::round(axis * 1000.0f) / 1000.0f); });
  }

  Screen screen;
  ZrvTouchPad& pad = screen.ui.add<ZrvTouchPad>();
  std::vector<Vec2f> heard;
};

TEST_F(TouchPadTest, FollowsOneFingerFromWhereItLands) {
  EXPECT_FALSE(screen.touch(0, {400, 400})) << "beside it";
  EXPECT_TRUE(screen.touch(1, {100, 400}));
  EXPECT_FALSE(screen.touch(2, {100, 420})) << "a second one";
  EXPECT_TRUE(screen.drag(1, {100, 350.5f}));
  EXPECT_TRUE(screen.drag(1, {300, 400}));
  EXPECT_FALSE(screen.drag(2, {200, 420}));
  EXPECT_FALSE(screen.touch(2, {200, 420}, false));
  EXPECT_EQ(pad.pointer(), 1);
  EXPECT_TRUE(screen.touch(1, {300, 400}, false));
  EXPECT_EQ(pad.pointer(), -1);
  EXPECT_THAT(heard, ElementsAre(Vec2f(0, 0), Vec2f(0, -0.5f), Vec2f(1, 0), Vec2f(0, 0)));
}

TEST_F(TouchPadTest, ThumbsLandBesideIt) {
  screen.ui.add<Button>("Gun").set_rect({{300, 300}, {50, 50}});
  screen.ui.layout();
  EXPECT_TRUE(screen.touch(1, {340, 500}));
  EXPECT_EQ(pad.pointer(), 1);
  screen.touch(1, {340, 500}, false);
  screen.touch(1, {340, 340});
  EXPECT_EQ(pad.pointer(), -1) << "that was for the gun";
}

TEST_F(TouchPadTest, LetsGoOfAFingerThatItMayNotFollow) {
  const std::pair<const char*, std::function<void()>> reasons[] = {
      {"disabled", [&] { pad.enabled = false; }},
      {"hidden", [&] { pad.hide(); }},
      {"hidden with its screen", [&] { screen.ui.hide(); }},
      {"focus lost", [&] { screen.ui.notice(WindowNotice::focus_lost); }},
  };
  for (const auto& [name, act] : reasons) {
    screen.touch(0, {100, 400});
    screen.drag(0, {100, 300});
    heard.clear();
    act();
    EXPECT_FALSE(screen.drag(0, {100, 310})) << name;
    EXPECT_THAT(heard, ElementsAre(Vec2f(0, 0))) << name;
    EXPECT_FALSE(screen.touch(0, {100, 310}, false)) << name;
    pad.enabled = true;
    pad.show();
    screen.ui.show();
  }
}

}  // namespace
}  // namespace zrv
