#include "client/menu/screen_frame.h"

#include <gtest/gtest.h>

#include "client/menu/navigator.h"
#include "client/menu/ui_theme.h"
#include "tests/client/services.h"

namespace zrv {
namespace {

class ScreenFrameTest : public testing::Test {
 protected:
  Control* part(const char* name) { return screen.ui.find<Control>(name); }
  void show_on(const Vec2i& size, const Rect& safe_area = {}) {
    screen.ui.show_on({.pixels = size, .safe_area = safe_area}, 1.0f);
    screen.ui.layout();
  }

  TestServices services;
  Screen screen{{1280, 720}};
  ScreenFrame frame{screen.ui, services.all};
};

TEST_F(ScreenFrameTest, KeepsToTheSafeArea) {
  frame.shell("Settings", "A subtitle.");
  frame.fixed_menu_back([] {});
  const struct {
    Vec2i size;
    Rect safe_area;
    Rect content;
    bool brand;
  } cases[] = {
      {{2000, 720}, {}, {{440, 32}, {1120, 584}}, true},
      {{1000, 600}, {}, {{32, 32}, {936, 464}}, true},
      {{1000, 599}, {}, {{32, 16}, {936, 479}}, false},
      {{1000, 700}, {{80, 40}, {900, 640}}, {{112, 72}, {836, 504}}, true},
      {{1000, 700}, {{20, 40}, {900, 640}}, {{52, 72}, {836, 504}}, true},
  };
  for (const auto& c : cases) {
    show_on(c.size, c.safe_area);
    EXPECT_EQ(part("MenuScroll")->rect(), c.content) << c.size.x << " x " << c.size.y;
    EXPECT_EQ(part("Brand")->shown(), c.brand) << c.size.x << " x " << c.size.y;
    EXPECT_EQ(part("Action_Back")->screen_rect().bottom(), c.content.bottom() + 16 + 56);
  }
}

TEST_F(ScreenFrameTest, AButtonActsOnceTheScreenItStandsOnMayGo) {
  std::string done;
  Button& play = frame.button(frame.shell("First"), "Quick match", [&] {
    frame.shell("Second");
    done += "played";
  });
  EXPECT_EQ(play.name(), "Action_Find public match");
  screen.ui.layout();
  screen.tap(play);
  EXPECT_EQ(done, "played");
  EXPECT_EQ(part("Action_Find public match"), nullptr);
  EXPECT_EQ(screen.ui.find<Label>("ScreenTitle")->text(), "Second");
  screen.tree.free_marked();
}

TEST_F(ScreenFrameTest, TheWayOnTakesTheFocusThatIsLost) {
  Box& box = frame.shell("Room");
  Button& locked = frame.button(box, "Locked", [] {});
  locked.set_disabled(true);
  Button& first = frame.button(box, "Ready", [] {});
  frame.restore_safety_fallback_focus();
  EXPECT_TRUE(first.has_focus());
  Button& back = frame.fixed_menu_back([] {});
  frame.restore_safety_fallback_focus();
  EXPECT_TRUE(first.has_focus()) << "nobody has lost it";
  first.hide();
  frame.restore_safety_fallback_focus();
  EXPECT_TRUE(back.has_focus());
}

TEST_F(ScreenFrameTest, FlowsGoOnOnlyForTheirScreenAndPlayer) {
  std::string player;
  frame.follow_player([&] { return player; });
  Control& box = frame.shell("Account");
  const FlowGuard plain = frame.guard(), signs_in = frame.guard({.may_sign_in = true}),
                  writes = frame.guard({.controls = {box}, .may_sign_in = true}),
                  needs_player = frame.guard({.player = true, .may_sign_in = true});
  EXPECT_TRUE(plain.still_valid());
  EXPECT_FALSE(needs_player.still_valid());
  player = "marlo";
  EXPECT_FALSE(plain.still_valid()) << "somebody signed in";
  EXPECT_TRUE(signs_in.still_valid());
  EXPECT_TRUE(needs_player.still_valid());
  const FlowGuard marlos = frame.guard({.may_sign_in = true});
  const FlowGuard leads_on = frame.guard({.may_change_player = true});
  player = "quince";
  EXPECT_FALSE(marlos.still_valid()) << "another player";
  EXPECT_TRUE(leads_on.still_valid());
  EXPECT_TRUE(writes.still_valid());
  box.free_now();
  EXPECT_FALSE(writes.still_valid());
  EXPECT_TRUE(signs_in.still_valid());
  frame.shell("Account");
  EXPECT_FALSE(signs_in.still_valid()) << "the same screen, but a new one";
}

TEST(Navigator, OpensWhatItKnows) {
  Navigator navigator;
  std::string opened;
  navigator.set("home", [&] { opened += "old home "; });
  navigator.set("home", [&] {
    navigator.set("home", [] {});
    opened += "home ";
  });
  EXPECT_TRUE(navigator.has("home"));
  EXPECT_FALSE(navigator.has("store"));
  EXPECT_TRUE(navigator.open("home"));
  EXPECT_FALSE(navigator.open("store"));
  EXPECT_EQ(opened, "home ");
}

}  // namespace
}  // namespace zrv
