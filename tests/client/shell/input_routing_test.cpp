#include "client/shell/input_routing.h"

#include <gtest/gtest.h>

#include <utility>

#include "engine/sound/mixer.h"
#include "engine/ui/picker.h"
#include "engine/ui/text_field.h"
#include "tests/client/services.h"

namespace zrv {
namespace {

class InputRoutingTest : public testing::Test {
 protected:
  TestServices services;
  Screen screen{{1280, 720}};
  ScreenFrame frame{screen.ui, services.all};
  InputState input;
  ZrvInputRouter router{input, [] { return false; }, false};
  std::string went;
  InputRouting& routing = screen.tree.root().add<InputRouting>(
      screen.ui, frame, router, services.clock,
      InputRouting::Ways{[this] { went += "match menu "; }, [this] { went += "home "; }});
};

TEST_F(InputRoutingTest, BackClosesWhatLiesOnTop) {
  Box& box = frame.shell("Settings");
  auto& picker = box.add<Picker>("Picker", std::vector<std::string>{"One", "Two"});
  frame.fixed_menu_back([this] { went += "back "; });
  auto& dialogue = frame.panel().add<VBox>("Dialogue");
  dialogue.modal = true;
  mark_way_back(frame.button(dialogue, "Cancel", [&] {
    went += "cancel ";
    dialogue.hide();
  }));
  screen.key(Key::escape);
  EXPECT_EQ(went, "cancel ");
  picker.activate();
  ASSERT_TRUE(picker.is_open());
  screen.pad(PadButton::b);
  EXPECT_FALSE(picker.is_open());
  screen.frame();
  EXPECT_EQ(went, "cancel ");
  routing.menu_back();
  EXPECT_EQ(went, "cancel back ");
  frame.shell("Without a way back");
  routing.menu_back();
  EXPECT_EQ(went, "cancel back home ");
}

TEST_F(InputRoutingTest, ASecondBackPressesNothingThatIsLeaving) {
  auto& dialogue = frame.panel().add<VBox>("Dialogue");
  mark_way_back(frame.button(dialogue, "Cancel", [&] {
    went += "cancel ";
    dialogue.free_later();
  }));
  routing.menu_back();
  routing.menu_back();
  EXPECT_EQ(went, "cancel home ");
}

TEST_F(InputRoutingTest, AGamepadLeavesALongText) {
  Box& box = frame.shell("Feedback");
  auto& area = box.add<TextArea>("Text");
  area.set_text("One\ntwo");
  Button& send = frame.button(box, "Send", [] {});
  area.grab_focus();
  screen.pad(PadButton::down);
  EXPECT_TRUE(send.has_focus());
}

TEST_F(InputRoutingTest, TheMenuKeyIsTheOneThatThePlayerChose) {
  router.preferences.bindings[KeyAction::menu] = 'M';
  Box& box = frame.shell("Join");
  auto& field = box.add<TextField>("Code");
  field.grab_focus();
  screen.key('M');
  EXPECT_EQ(went, "") << "he writes";
  screen.ui.focus(nullptr);
  screen.key('M');
  screen.key(Key::escape);
  EXPECT_EQ(went, "home home ");
  went.clear();
  screen.ui.menu_keys = false;
  screen.key(Key::escape);
  EXPECT_EQ(went, "");
  screen.key('M');
  screen.pad(PadButton::start);
  EXPECT_EQ(went, "match menu match menu ");
  went.clear();
  screen.ui.menu_keys = true;
  router.preferences.bindings[KeyAction::menu] = Key::space;
  frame.button(frame.shell("Home"), "Play", [this] { went += "play "; }).grab_focus();
  screen.key(Key::space);
  EXPECT_EQ(went, "play ") << "what steers the menus goes on to do so";
}

TEST_F(InputRoutingTest, WhilePlayingGamepadsLeaveTheFocusAlone) {
  Box& box = frame.shell("Match");
  Button& first = frame.button(box, "First", [this] { went += "pressed "; });
  Button& second = frame.button(box, "Second", [] {});
  first.grab_focus();
  screen.ui.menu_keys = false;
  screen.pad(PadButton::a);
  screen.pad(PadButton::down);
  EXPECT_TRUE(first.has_focus());
  EXPECT_EQ(went, "");
  screen.ui.menu_keys = true;
  screen.pad(PadButton::a);
  screen.pad(PadButton::down);
  EXPECT_TRUE(second.has_focus());
  EXPECT_EQ(went, "pressed ");
}

TEST_F(InputRoutingTest, WhoRunsIntoAMenuFindsTheFocusWhereItWas) {
  const auto push = [&](float x, float y, int pad = 0) {
    for (const auto& [axis, value] : {std::pair(PadAxis::left_x, x), std::pair(PadAxis::left_y, y)})
      screen.tree.input({.kind = InputEvent::Kind::pad_axis,
                         .device = pad,
                         .code = static_cast<int>(axis),
                         .value = value});
  };
  Box& box = frame.shell("Match");
  Button& resume = frame.button(box, "Resume", [] {});
  Button& leave = frame.button(box, "Leave match", [] {});
  resume.grab_focus();
  screen.ui.menu_keys = false;
  push(0.8f, 0.7f);
  screen.pad(PadButton::start);
  screen.ui.menu_keys = true;
  push(0.0f, 0.01f, 1);  // another gamepad lies on the table
  for (const float still : {1.0f, 0.9f, 0.45f}) {
    push(0.8f * still, 0.7f * still);
    EXPECT_TRUE(resume.has_focus()) << still;
  }
  push(0.36f, 1.0f);
  EXPECT_TRUE(leave.has_focus()) << "a worn stick never quite comes back";
}

}  // namespace
}  // namespace zrv
