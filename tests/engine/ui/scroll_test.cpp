#include "engine/ui/scroll.h"

#include <gmock/gmock.h>

#include "engine/ui/containers.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

using testing::ElementsAre;

// A page that is too high, with a list of buttons, a slider and a field.
struct ScrollTest : testing::Test {
  Screen screen;
  Heard heard;
  Scroll& page = screen.ui.add<Scroll>();
  VBox& column = page.add<VBox>();
  Button& first = column.add<Button>("First");
  Slider& slider = column.add<Slider>("Volume", Slider::Range{});
  TextField& field = column.add<TextField>("Name");

  ScrollTest() {
    page.set_rect({{0, 0}, {200, 200}});
    column.set_gap(Look::separation, 0);
    for (Control* control : column.controls()) control->set_min_size({0, 50});
    add_block(column, {0, 450});
    heard.follow(first);
    screen.ui.layout();
  }
  void swipe(int finger, const Vec2f& from, const Vec2f& way) {
    screen.touch(finger, from);
    screen.drag(finger, from + way);
  }
  void lift(int finger) { screen.touch(finger, {20, 20}, false); }
};

TEST_F(ScrollTest, FollowsAFingerFromWhateverItTouches) {
  const float tops[] = {20, 70, 120, 170};  // button, slider, field, a plain control
  for (const float top : tops) {
    SCOPED_TRACE(top);
    page.set_offset(100);
    swipe(0, {20, top}, {5, 13});
    EXPECT_EQ(page.offset(), 100) << "it only trembles";
    screen.drag(0, {20, top + 14});
    EXPECT_EQ(page.offset(), 86) << "from where it went down";
    screen.drag(0, {20, top - 40});
    screen.drag(0, {20, top - 3});
    EXPECT_EQ(page.offset(), 103);
    lift(0);
    screen.drag(0, {20, top + 90});
    EXPECT_EQ(page.offset(), 103);
  }
}

TEST_F(ScrollTest, PressesNothingThatASwipeBeganOn) {
  swipe(0, {20, 20}, {0, -14});
  EXPECT_THAT(heard.all, ElementsAre("First down", "First up"));
  lift(0);
  swipe(0, {60, 50}, {0, -20});
  lift(0);
  EXPECT_EQ(slider.value(), 0);
  swipe(0, {20, 80}, {0, -20});
  lift(0);
  EXPECT_EQ(screen.ui.focused(), nullptr) << "no keyboard comes up either";
  page.set_offset(0);
  heard.all.clear();
  swipe(0, {20, 20}, {0, -13});
  lift(0);
  EXPECT_THAT(heard.all, ElementsAre("First down", "First pressed", "First up"));
}

TEST_F(ScrollTest, LeavesFingersAloneThatDoSomethingElse) {
  swipe(0, {20, 70}, {40, 0});
  screen.drag(0, {60, 130});
  EXPECT_EQ(page.offset(), 0) << "the slider follows it";
  EXPECT_GT(slider.value(), 0);
  lift(0);
  column.controls().back()->hide();
  screen.frame(1.0);
  swipe(0, {20, 40}, {0, -30});
  lift(0);
  EXPECT_THAT(heard.all, ElementsAre("First down", "First pressed", "First up")) << "nothing is hidden";
}

TEST_F(ScrollTest, FollowsOneFingerAtATime) {
  swipe(0, {20, 170}, {0, -20});
  swipe(1, {20, 100}, {0, -70});
  EXPECT_EQ(page.offset(), 20);
  lift(0);
  screen.drag(1, {20, 29});
  EXPECT_EQ(page.offset(), 20) << "its way begins anew";
  screen.drag(1, {20, 10});
  EXPECT_EQ(page.offset(), 40);
}

TEST_F(ScrollTest, MayGoAsItTakesAFingerOver) {
  const Connection up = first.up.connect([&] { page.drop_children(); });
  swipe(0, {20, 20}, {0, -20});
  lift(0);
  screen.frame();
  EXPECT_FALSE(screen.ui.focused());
  EXPECT_THAT(heard.all, ElementsAre("First down", "First up"));
}

TEST_F(ScrollTest, TurnsPagesAlsoWhereNothingTakesTheFocus) {
  screen.key(Key::page_down);
  EXPECT_EQ(page.offset(), 180);
  for (int i = 0; i < 3; ++i) screen.key(Key::page_down);
  EXPECT_EQ(page.offset(), 400);
  auto& dialogue = screen.ui.add<Control>("Dialogue");
  dialogue.modal = true;
  EXPECT_FALSE(screen.key(Key::page_up)) << "it lies behind";
  dialogue.hide();
  EXPECT_TRUE(screen.key(Key::page_up));
  EXPECT_EQ(page.offset(), 220);
}

TEST(Scroll, TheFocusTurnsPagesToo) {
  Screen screen;
  auto& scroll = screen.ui.add<Scroll>();
  scroll.set_rect({{0, 0}, {100, 200}});
  auto& column = scroll.add<VBox>();
  for (int i = 0; i < 20; ++i) column.add<Button>("Row").set_min_size({50, 50});
  screen.ui.layout();
  column.controls().front()->grab_focus();
  screen.key(Key::page_down);
  screen.key(Key::page_down);
  const int offset = scroll.offset();
  screen.key(Key::down);
  screen.ui.layout();
  EXPECT_EQ(scroll.offset(), offset) << "he goes on where he reads";
}

}  // namespace
}  // namespace zrv
