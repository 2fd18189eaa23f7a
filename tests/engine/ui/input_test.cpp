#include <gmock/gmock.h>

#include "engine/ui/containers.h"
#include "engine/ui/picker.h"
#include "engine/ui/scroll.h"
#include "engine/ui/slider.h"
#include "tests/engine/ui/screen.h"

namespace zrv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct InputTest : testing::Test {
  Screen screen;
  Heard heard;
  Button& a = add_button(screen.ui, "A", {{0, 0}, {100, 50}});
  Button& b = add_button(screen.ui, "B", {{200, 0}, {100, 50}});

  InputTest() {
    heard.follow(a);
    heard.follow(b);
  }
};

TEST_F(InputTest, EveryFingerHoldsItsOwnButton) {
  EXPECT_TRUE(screen.touch(0, {10, 10}));
  EXPECT_TRUE(screen.touch(1, {210, 10}));
  EXPECT_TRUE(screen.touch(2, {20, 20})) << "a second finger on the same button";
  EXPECT_FALSE(screen.touch(3, {500, 500})) << "nobody there: left for looking around";
  EXPECT_FALSE(screen.drag(3, {510, 500}));
  EXPECT_TRUE(a.held() && b.held());
  screen.touch(2, {20, 20}, false);
  EXPECT_TRUE(a.held());
  screen.drag(1, {400, 400});
  screen.touch(1, {400, 400}, false);
  screen.touch(0, {10, 10}, false);
  EXPECT_THAT(heard.all, ElementsAre("A down", "B down", "B up", "A pressed", "A up"));
}

// As a list does that is scrolled by the finger on one of its buttons.
TEST_F(InputTest, ALiftThatSomebodyElseUsesUpEndsTheHold) {
  struct Taker : Node {
    bool takes = false;
    bool on_input(const InputEvent&) override { return takes; }
  };
  auto& taker = screen.tree.root().add<Taker>();
  screen.touch(0, {10, 10});
  taker.takes = true;
  EXPECT_TRUE(screen.touch(1, {210, 10}));
  EXPECT_FALSE(b.held()) << "nothing begins";
  screen.touch(0, {10, 10}, false);
  EXPECT_THAT(heard.all, ElementsAre("A down", "A up"));
}

TEST_F(InputTest, WhatEndsAHoldOtherwiseNeverActivates) {
  struct Case {
    const char* name;
    std::function<void(Screen&, Button&)> end;
  };
  const Case cases[] = {
      {"disabled", [](Screen&, Button& button) { button.set_disabled(true); }},
      {"hidden", [](Screen&, Button& button) { button.hide(); }},
      {"its parent hidden", [](Screen& on, Button&) { on.ui.hide(); }},
      {"the program in the background", [](Screen& on, Button&) { on.ui.release_all(); }},
      {"removed", [](Screen&, Button& button) { button.free_now(); }},
      {"about to be removed", [](Screen&, Button& button) { button.free_later(); }},
      {"behind a dialogue", [](Screen& on, Button&) { on.ui.add<Control>("Dialogue").modal = true; }},
  };
  for (const Case& one : cases) {
    SCOPED_TRACE(one.name);
    Screen on;
    Heard signals;
    Button& button = add_button(on.ui, "C", {{0, 0}, {100, 50}});
    signals.follow(button);
    on.touch(0, {10, 10});
    one.end(on, button);
    on.touch(0, {10, 10}, false);
    EXPECT_THAT(signals.all, ElementsAre("C down", "C up"));
  }
}

TEST_F(InputTest, ADoubleTapPressesNothingThatTheFirstTapHasBrought) {
  Button& beside = add_button(screen.ui, "Beside", {{100, 0}, {100, 50}});
  heard.follow(beside);
  const Connection pressed = b.pressed.connect([&] {
    b.hide();
    beside.set_rect(b.rect());
  });
  for (const auto kind : {InputEvent::Kind::touch, InputEvent::Kind::mouse_button}) {
    const auto tap = [&](const Vec2f& at) {
      heard.all.clear();
      InputEvent press{.kind = kind, .code = static_cast<int>(MouseButton::left), .position = at};
      for (const bool down : {true, false}) {
        press.pressed = down;
        screen.tree.input(press);
      }
      screen.frame(0.1);
      return heard.all.size() > 2;
    };
    b.show();
    beside.set_rect({{100, 0}, {100, 50}});
    screen.frame(1.0);
    EXPECT_TRUE(tap({95, 10}) && tap({105, 10})) << "both were there";
    EXPECT_TRUE(tap({210, 10}));
    EXPECT_FALSE(tap({215, 10}));
    EXPECT_FALSE(beside.has_focus());
    screen.frame(0.3);
    EXPECT_TRUE(tap({215, 10}));
  }
}

TEST_F(InputTest, AButtonMayRemoveItsScreenInsideItsOwnPress) {
  for (const bool at_once : {false, true}) {
    SCOPED_TRACE(at_once);
    auto& page = screen.ui.add<Control>("Page");
    page.set_rect({{300, 300}, {200, 200}});
    Button& close = add_button(page, "Close", {{0, 0}, {50, 50}});
    close.grab_focus();
    const NodeRef<Button> gone(close);
    const Connection pressed = close.pressed.connect([&] {
      if (at_once) {
        page.free_now();
      } else {
        page.free_later();
      }
    });
    screen.tap(close);
    screen.frame(1.0);
    EXPECT_FALSE(gone);
    EXPECT_EQ(screen.ui.focused(), nullptr);
    EXPECT_FALSE(screen.touch(0, {310, 310}));
  }
}

// Whoever hears that a press was dropped may go on taking the page apart.
TEST_F(InputTest, ADroppedPressMayRemoveMoreControls) {
  auto& page = screen.ui.add<Control>("Page");
  page.set_rect({{300, 300}, {200, 200}});
  const NodeRef<Button> held(add_button(page, "Held", {{0, 0}, {50, 50}}));
  const NodeRef<Button> beside(add_button(page, "Beside", {{60, 0}, {50, 50}}));
  const Connection up = held->up.connect([&] {
    if (beside) beside->free_now();
  });
  screen.touch(0, {310, 310});
  held->free_now();
  EXPECT_FALSE(beside);
  EXPECT_TRUE(page.controls().empty());
  screen.ui.layout();
}

TEST_F(InputTest, HitsFollowTheOrderOfDrawing) {
  auto& overlay = screen.ui.add<Control>("Overlay");
  overlay.fill_parent();
  screen.ui.layout();
  screen.tap(a);
  EXPECT_THAT(heard.all, IsEmpty()) << "covered";
  screen.frame(1.0);
  a.set_z(1);
  screen.tap(a);
  EXPECT_EQ(heard.all.size(), 3u);
  overlay.filter = Filter::ignore;
  screen.tap(b);
  EXPECT_EQ(heard.all.size(), 6u) << "seen through";
  overlay.filter = Filter::pass;
  EXPECT_FALSE(screen.touch(0, {600, 500})) << "it has no use for it, nor has its parent";
}

// A HUD lies over the half of a phone on which thumbs turn the view. It may take them at its buttons only.
TEST(Filter, LeavesAllOfAHudToTheViewButItsButtons) {
  Screen screen({914, 411});
  auto& hud = screen.ui.add_layer("Hud");
  auto& score = hud.add<Panel>("Score");
  score.set_rect({{500, 10}, {300, 100}});
  score.filter = Filter::ignore_all;
  auto& column = score.add<VBox>();
  column.add<Button>("Team").set_min_size({0, 40});
  add_block(column, {0, 40});
  auto& cards = hud.add<Scroll>("Cards");
  cards.set_rect({{500, 150}, {200, 100}});
  cards.filter = Filter::ignore_all;
  cards.add<Panel>().set_min_size({100, 300});
  Button& fire = add_button(hud, "Fire", {{750, 250}, {100, 100}});
  screen.ui.layout();
  const Rect bar{{700 - cards.bar_width(), 150}, {cards.bar_width(), 100}};
  for (float y = 2; y < 411; y += 10)
    for (float x = 457; x < 914; x += 10) {
      const Vec2f at(x, y);
      EXPECT_EQ(screen.touch(0, at), fire.screen_rect().holds(at) || bar.holds(at)) << x << ", " << y;
      screen.touch(0, at, false);
    }
}

TEST_F(InputTest, ScaledAndClippedControlsAreMetWhereTheyAreSeen) {
  a.scale = 2.0f;
  a.pivot = {0, 0};
  screen.touch(0, {190, 90});
  EXPECT_TRUE(a.held());
  auto& frame = screen.ui.add<Control>("Frame");
  frame.set_rect({{400, 400}, {50, 50}});
  frame.filter = Filter::ignore;
  Button& wide = add_button(frame, "Wide", {{0, 0}, {100, 50}});
  frame.clip = true;
  screen.touch(1, {480, 410});
  EXPECT_FALSE(wide.held());
  screen.touch(2, {440, 410});
  EXPECT_TRUE(wide.held());
}

TEST_F(InputTest, KeysGoRoundTheButtonsAndPressThem) {
  Button& off = add_button(screen.ui, "Off", {{0, 100}, {100, 50}});
  off.set_disabled(true);
  add_button(screen.ui, "Unreachable", {{0, 200}, {100, 50}}).focus_mode = FocusMode::none;
  screen.key(Key::tab);
  EXPECT_TRUE(a.has_focus());
  screen.key(Key::down);
  EXPECT_TRUE(b.has_focus());
  screen.key(Key::down);
  EXPECT_TRUE(a.has_focus()) << "round";
  screen.tree.input({.code = Key::tab, .pressed = true, .shift = true});
  EXPECT_TRUE(b.has_focus());
  screen.key(Key::enter);
  EXPECT_THAT(heard.all, ElementsAre("B down", "B pressed", "B up"));
  screen.ui.menu_keys = false;
  EXPECT_FALSE(screen.key(Key::space)) << "a jump, not a press";
  EXPECT_EQ(heard.all.size(), 3u);
  a.grab_focus();
  a.set_disabled(true);
  EXPECT_EQ(screen.ui.focus_next(1), &b) << "on from a button that was disabled meanwhile";
  b.hide();
  EXPECT_EQ(screen.ui.focused(), nullptr);
  EXPECT_EQ(screen.ui.focus_next(1), nullptr);
}

TEST_F(InputTest, DialoguesKeepTheFocusInside) {
  auto& dialogue = screen.ui.add<Control>("Dialogue");
  Button& yes = add_button(dialogue, "Yes", {{0, 0}, {10, 10}});
  Button& no = add_button(dialogue, "No", {{20, 0}, {10, 10}});
  add_button(screen.ui, "Behind", {{40, 0}, {10, 10}});
  dialogue.modal = true;
  EXPECT_EQ(screen.ui.focus_next(1), &yes);
  EXPECT_EQ(screen.ui.focus_next(1), &no);
  EXPECT_EQ(screen.ui.focus_next(1), &yes);
  auto& question = screen.ui.add<Control>("Question");
  question.modal = true;
  Button& sure = add_button(question, "Sure", {{0, 0}, {10, 10}});
  EXPECT_EQ(screen.ui.focus_next(1), &sure) << "the topmost counts";
  question.hide();
  EXPECT_EQ(screen.ui.focus_next(1), &yes);
  dialogue.free_later();
  EXPECT_EQ(screen.ui.focus_next(1), &a);
}

// Enter must not open the same dialogue again, or buy a second time.
TEST_F(InputTest, KeysReachNothingBehindADialogueOrOnAPageThatGoes) {
  auto& page = screen.ui.add<Control>("Page");
  Button& buy = add_button(page, "Buy", {{0, 0}, {10, 10}});
  heard.follow(buy);
  buy.grab_focus();
  auto& dialogue = screen.ui.add<Control>("Dialogue");
  Button& yes = add_button(dialogue, "Yes", {{0, 0}, {10, 10}});
  dialogue.modal = true;
  EXPECT_FALSE(screen.key(Key::enter));
  EXPECT_THAT(heard.all, IsEmpty());
  screen.key(Key::tab);
  EXPECT_TRUE(yes.has_focus());
  dialogue.free_now();
  buy.grab_focus();
  screen.key(Key::enter);
  page.free_later();
  screen.key(Key::enter);
  EXPECT_THAT(heard.all, ElementsAre("Buy down", "Buy pressed", "Buy up"));
}

TEST_F(InputTest, FocusScrollsItselfIntoSight) {
  auto& scroll = screen.ui.add<Scroll>();
  scroll.set_rect({{0, 100}, {200, 100}});
  auto& column = scroll.add<VBox>();
  for (int i = 0; i < 10; ++i) column.add<Button>("Row").set_min_size({50, 50});
  screen.ui.layout();
  int told = -1;
  scroll.hear(scroll.scrolled, [&] { told = scroll.offset(); });
  column.controls().back()->grab_focus();
  screen.ui.layout();
  EXPECT_EQ(column.controls().back()->screen_rect().bottom(), 200);
  EXPECT_EQ(told, scroll.offset());
}

TEST_F(InputTest, TheMouseTellsWhomItEntersAndLeaves) {
  std::vector<bool> on_a;
  const Connection hover = a.hover_changed.connect([&](bool on) { on_a.push_back(on); });
  const auto move = [&](const Vec2f& at) {
    screen.tree.input({.kind = InputEvent::Kind::mouse_motion, .position = at});
  };
  a.tooltip = "All humans must be ready and connected. Without bots, both teams need a human. ";
  a.tooltip += a.tooltip;
  move({10, 10});
  screen.tree.frame(1.0);
  const auto* tip = screen.ui.find<Label>("Tooltip");
  ASSERT_NE(tip, nullptr);
  EXPECT_EQ(tip->screen_rect().meet({{0, 0}, screen.ui.size()}), tip->screen_rect()) << "all of it is seen";
  a.tooltip = "Start this private room now.";
  a.notes.disabled_reason = "Somebody is missing.";
  for (const bool off : {true, false}) {
    a.set_disabled(off);
    for (int i = 0; i < 2; ++i) {
      screen.tree.frame(0.0);
      screen.tree.free_marked();
    }
    tip = screen.ui.find<Label>("Tooltip");
    ASSERT_NE(tip, nullptr);
    EXPECT_EQ(tip->text(), off ? a.notes.disabled_reason : a.tooltip);
  }
  move({210, 10});
  screen.tree.free_marked();
  EXPECT_EQ(screen.ui.find("Tooltip"), nullptr);
  EXPECT_THAT(on_a, ElementsAre(true, false));
  move({10, 10});
  auto& dialogue = screen.ui.add<Control>("Dialogue");
  dialogue.fill_parent();
  screen.ui.layout();
  screen.frame(1.0);
  EXPECT_EQ(screen.ui.find("Tooltip"), nullptr) << "it would lie over what covers its button";
  dialogue.free_later();
  screen.frame();
  EXPECT_THAT(on_a, ElementsAre(true, false, true, false, true)) << "also when only the page moves";
  screen.key(Key::down);
  EXPECT_FALSE(on_a.back()) << "it only rests there";
}

TEST(Button, GroupsHaveOneThatIsOn) {
  Screen screen;
  std::vector<Button*> all;
  std::vector<std::string> told;
  std::vector<Connection> connections;
  for (const char* name : {"A", "B"}) {
    Button& button = screen.ui.add<Button>(name);
    button.set_toggle(true);
    button.set_group("weapon");
    connections.push_back(button.toggled.connect(
        [&told, name](bool on) { told.push_back(std::string(name) + (on ? "+" : "-")); }));
    all.push_back(&button);
  }
  all[0]->set_on_quietly(true);
  EXPECT_THAT(told, IsEmpty());
  all[1]->activate();
  EXPECT_THAT(told, ElementsAre("A-", "B+"));
  all[1]->activate();
  EXPECT_TRUE(all[1]->on()) << "one stays on";
  told.clear();
  auto& old = screen.ui.add<Control>("Old");
  all[1]->move_to(old);
  old.free_later();
  all[0]->set_on(true);
  EXPECT_THAT(told, ElementsAre("A+")) << "the page that goes hears nothing of the new one";
}

TEST(Picker, OpensChoosesAndGivesTheFocusBack) {
  Screen screen;
  auto& picker = screen.ui.add<Picker>("Kind", std::vector<std::string>{"Fault", "Wish", "Question"});
  picker.set_rect({{100, 500}, {200, 50}});
  std::vector<int> told;
  const Connection changed = picker.changed.connect([&](int index) { told.push_back(index); });
  picker.activate();
  screen.ui.layout();
  const Rect list = screen.ui.find<Control>("Panel")->screen_rect();
  EXPECT_EQ(list.bottom(), 500) << "above, where there is room";
  screen.key(Key::down);
  screen.key(Key::enter);
  EXPECT_EQ(picker.text(), "Wish");
  EXPECT_THAT(told, ElementsAre(1));
  EXPECT_TRUE(picker.has_focus());
  screen.tree.free_marked();

  screen.tap(picker);
  screen.ui.layout();
  EXPECT_TRUE(picker.is_open());
  screen.touch(0, {700, 20});
  screen.touch(0, {700, 20}, false);
  EXPECT_FALSE(picker.is_open()) << "a press beside the list";
  EXPECT_EQ(told.size(), 1u);

  picker.activate();
  screen.ui.show_on({.pixels = {600, 800}}, 1.0f);
  screen.ui.layout();
  EXPECT_FALSE(picker.is_open()) << "the phone was turned";
  screen.tree.free_marked();

  picker.activate();
  picker.free_now();
  screen.tree.frame(0.1);
  screen.tree.free_marked();
  EXPECT_EQ(screen.ui.find("PickerList"), nullptr) << "gone with its picker";
}

TEST(Picker, OpensWhereNoNotchIs) {
  Screen screen;
  screen.ui.show_on({.pixels = {390, 844}, .safe_area = {{20, 47}, {350, 763}}, .handheld = true});
  auto& picker = screen.ui.add<Picker>("Area", std::vector<std::string>(30, "Maps"));
  for (const float top : {100.0f, 700.0f}) {
    picker.set_rect({{10, top}, {300, 50}});
    picker.activate();
    screen.ui.layout();
    const Rect list = screen.ui.find<Control>("Panel")->screen_rect();
    EXPECT_EQ(list.meet(screen.ui.safe_area()), list) << list.top() << " to " << list.bottom();
    picker.activate();
    screen.frame();
  }
}

TEST(Slider, SnapsAndClampsAndTellsOnlyPlayersMoves) {
  Screen screen;
  auto& slider = screen.ui.add<Slider>("Volume", Slider::Range{0.5, 2.0, 0.25});
  slider.set_rect({{0, 0}, {222, 48}});
  std::vector<double> told;
  const Connection changed = slider.changed.connect([&](double value) { told.push_back(value); });
  slider.set_value_quietly(1.1);
  EXPECT_EQ(slider.value(), 1.0);
  screen.touch(0, {11 + 100, 24});
  screen.drag(0, {11 + 100, 60});
  EXPECT_THAT(told, IsEmpty()) << "perhaps the finger only scrolls the page";
  screen.drag(0, {11 + 109, 60});
  screen.drag(0, {900, 24});
  screen.touch(0, {900, 24}, false);
  slider.grab_focus();
  screen.key(Key::left);
  slider.set_editable(false);
  screen.key(Key::left);
  EXPECT_THAT(told, ElementsAre(1.25, 2.0, 1.75));
}

}  // namespace
}  // namespace zrv
