#include "client/input/input_router.h"

#include <functional>
#include <string>

#include <gmock/gmock.h>

#include "tests/client/input/player.h"

namespace zrv {
namespace {

using testing::ElementsAre;

// In how many commands a press shows that was over before the tick, and one that lasts for six.
TEST(InputRouter, PressesShowInCommands) {
  const struct {
    std::string name;
    Switch what;
    bool Command::* field;
    int tapped, held;
  } cases[] = {
      {"R", Switch('R'), &Command::reload, 1, 6},
      {"Space", Switch(Key::space), &Command::jump, 1, 6},
      {"E", Switch('E'), &Command::interact, 1, 6},
      {"Shift", Switch(Key::shift), &Command::sprint, 1, 6},
      {"G", Switch('G'), &Command::grenade, 1, 6},
      {"H", Switch('H'), &Command::medkit, 4, 4},
      {"left mouse", Switch(MouseButton::left), &Command::fire, 1, 6},
      {"right mouse", Switch(MouseButton::right), &Command::aim, 1, 6},
      {"right trigger", Switch(PadAxis::right_trigger), &Command::fire, 1, 6},
      {"left trigger", Switch(PadAxis::left_trigger), &Command::aim, 1, 6},
      {"pad X", Switch(PadButton::x), &Command::reload, 1, 6},
      {"pad A", Switch(PadButton::a), &Command::jump, 1, 6},
      {"pad B", Switch(PadButton::b), &Command::interact, 1, 6},
      {"left stick", Switch(PadButton::left_stick), &Command::sprint, 1, 6},
      {"pad down", Switch(PadButton::down), &Command::grenade, 1, 6},
      {"LB", Switch(PadButton::left_shoulder), &Command::medkit, 4, 4},
      {"touch fire", Switch(TouchAction::fire), &Command::fire, 1, 6},
      {"touch aim", Switch(TouchAction::aim), &Command::aim, 1, 6},
      {"touch reload", Switch(TouchAction::reload), &Command::reload, 1, 1},
      {"touch jump", Switch(TouchAction::jump), &Command::jump, 1, 1},
      {"touch interact", Switch(TouchAction::interact), &Command::interact, 1, 1},
      {"touch sprint", Switch(TouchAction::sprint), &Command::sprint, 12, 12},
      {"touch grenade", Switch(TouchAction::grenade), &Command::grenade, 1, 6},
      {"volume up", Switch(VolumeKey::up), &Command::fire, 1, 6},
      {"volume down", Switch(VolumeKey::down), &Command::grenade, 4, 4},
  };
  for (const auto& c : cases) {
    for (const int ticks : {0, 6}) {
      TestPlayer player;
      int shown = 0;
      player.set(c.what, true);
      for (int i = 0; i < ticks; ++i) shown += player.next().*c.field;
      player.set(c.what, false);
      for (int i = ticks; i < 12; ++i) shown += player.next().*c.field;
      EXPECT_EQ(shown, ticks == 0 ? c.tapped : c.held) << c.name << " for " << ticks << " ticks";
    }
  }
}

struct Choice {
  int weapon_slot, throwable, view_mode;
  bool crouch;
  CallIn call_in;
  bool operator==(const Choice&) const = default;
};
Choice choice(const Command& c) {
  return {c.weapon_slot, static_cast<int>(*c.throwable), static_cast<int>(c.view_mode), *c.crouch, c.call_in};
}
void PrintTo(const Choice& c, std::ostream* out) {
  *out << "slot " << c.weapon_slot << ", throwable " << c.throwable << ", view " << c.view_mode << ", crouch "
       << c.crouch << ", call " << text(c.call_in);
}

struct FixedCase {
  std::string name;
  Switch what;
  Choice chosen;
  int ticks = 1;  // until it shows
};
const Choice NOTHING{1, 0, 0, false, CallIn::none};
const FixedCase FIXED[] = {
    {"1", Switch('1'), {0, 0, 0, false, CallIn::none}},
    {"3", Switch('3'), {2, 0, 0, false, CallIn::none}},
    {"4", Switch('4'), {3, 0, 0, false, CallIn::none}},
    {"B", Switch('B'), {1, 1, 0, false, CallIn::none}},
    {"RB", Switch(PadButton::right_shoulder), {1, 1, 0, false, CallIn::none}},
    {"V", Switch('V'), {1, 0, 1, false, CallIn::none}},
    {"Back", Switch(PadButton::back), {1, 0, 1, false, CallIn::none}},
    {"Ctrl", Switch(Key::ctrl), {1, 0, 0, true, CallIn::none}},
    {"right stick", Switch(PadButton::right_stick), {1, 0, 0, true, CallIn::none}},
    {"Z", Switch('Z'), {1, 0, 0, false, CallIn::snitch}},
    {"X", Switch('X'), {1, 0, 0, false, CallIn::homies}},
    {"C", Switch('C'), {1, 0, 0, false, CallIn::driveby}},
    {"N", Switch('N'), {1, 0, 0, false, CallIn::hero}},
    {"pad left", Switch(PadButton::left), {1, 0, 0, false, CallIn::snitch}},
    {"pad up", Switch(PadButton::up), {1, 0, 0, false, CallIn::homies}},
    {"pad right", Switch(PadButton::right), {1, 0, 0, false, CallIn::driveby}, 2},
};

TEST(InputRouter, FixedControlsChooseOnce) {
  for (const FixedCase& c : FIXED) {
    for (const bool held : {false, true}) {
      if (held && c.ticks > 1) continue;
      TestPlayer player;
      player.set(c.what, true);
      if (!held) player.set(c.what, false);
      player.wait(c.ticks - 1);
      EXPECT_EQ(choice(player.next()), c.chosen) << c.name;
      player.wait(CommandRequests::COMMANDS);
      Choice kept = c.chosen;
      kept.call_in = CallIn::none;
      EXPECT_EQ(choice(player.next()), kept) << c.name << " later";
    }
  }
}

TEST(InputRouter, FixedControlsStepAsideForBindings) {
  std::vector<FixedCase> cases(std::begin(FIXED), std::end(FIXED));
  for (const Switch item :
       {Switch('G'), Switch('H'), Switch(PadButton::down), Switch(PadButton::left_shoulder)})
    cases.push_back({"item " + std::to_string(item.code), item, NOTHING});
  for (const FixedCase& c : cases) {
    TestPlayer player;
    if (c.what.of == Switch::Of::keyboard)
      player.router.preferences.bindings[KeyAction::interact] = c.what.code;
    else
      player.router.preferences.gamepad_bindings[PadAction::interact] = static_cast<PadButton>(c.what.code);
    player.set(c.what, true);
    const Command command = player.next();
    player.set(c.what, false);
    EXPECT_TRUE(command.interact) << c.name;
    EXPECT_FALSE(command.grenade || command.medkit) << c.name;
    EXPECT_EQ(choice(player.next()), NOTHING) << c.name;
  }
}

TEST(InputRouter, OneButtonCallsTwo) {
  for (const int held : {1, 15, 16}) {
    TestPlayer player;
    player.press(PadButton::right);
    std::vector<CallIn> calls;
    for (int i = 0; i < 24; ++i) {
      if (i == held) player.release(PadButton::right);
      if (const CallIn call = player.next().call_in; call != CallIn::none) calls.push_back(call);
    }
    const CallIn call = held > 15 ? CallIn::hero : CallIn::driveby;
    EXPECT_THAT(calls, ElementsAre(call, call, call, call)) << held << " ticks";
  }
}

TEST(InputRouter, AnotherCallTakesThePlaceOfTheFirst) {
  TestPlayer player;
  player.router.request_call_in(CallIn::snitch);
  EXPECT_EQ(player.next().call_in, CallIn::snitch);
  player.router.request_call_in(CallIn::homies);
  for (int i = 0; i < 4; ++i) EXPECT_EQ(player.next().call_in, CallIn::homies);
  EXPECT_EQ(player.next().call_in, CallIn::none);
}

TEST(InputRouter, ThrowablesStayWhileOneIsOnItsWay) {
  const struct {
    const char* name;
    std::function<void(TestPlayer&)> act;
    Throwable after;
  } cases[] = {
      {"nothing", [](TestPlayer&) {}, Throwable::molotov},
      {"key", [](TestPlayer& p) { p.press('G'); }, Throwable::grenade},
      {"screen", [](TestPlayer& p) { p.router.set_grenade_hold(true); }, Throwable::grenade},
      {"volume key", [](TestPlayer& p) { p.tap(VolumeKey::down); }, Throwable::grenade},
  };
  for (const auto& c : cases) {
    TestPlayer player;
    c.act(player);
    EXPECT_EQ(player.router.toggle_throwable(), c.after) << c.name;
  }
}

// --- Movement

TEST(InputRouter, MovesByKeysSticksAndThumbs) {
  const struct {
    const char* name;
    std::function<void(TestPlayer&)> act;
    double x, y;
  } cases[] = {
      {"W", [](TestPlayer& p) { p.press('W'); }, 0.0, -1.0},
      {"W tapped", [](TestPlayer& p) { p.tap('W'); }, 0.0, -1.0},
      {"S and D", [](TestPlayer& p) { p.press('S'), p.press('D'); }, std::sqrt(0.5), std::sqrt(0.5)},
      {"A and D", [](TestPlayer& p) { p.press('A'), p.press('D'); }, 0.0, 0.0},
      {"thumb", [](TestPlayer& p) { p.router.set_touch_move({0.5f, -0.5f}); }, 0.5, -0.5},
      {"full stick", [](TestPlayer& p) { p.push(PadAxis::left_y, -1.0f); }, 0.0, -1.0},
      {"half a stick", [](TestPlayer& p) { p.push(PadAxis::left_x, 0.575f); }, 0.5, 0.0},
      {"resting stick", [](TestPlayer& p) { p.push(PadAxis::left_x, 0.15f); }, 0.0, 0.0},
      {"W beside a worn stick", [](TestPlayer& p) { p.push(PadAxis::left_x, 0.2f), p.press('W'); }, 0.0,
       -1.0},
      {"other stick", [](TestPlayer& p) { p.push(PadAxis::right_x, 1.0f); }, 0.0, 0.0},
      {"other stick, left-handed",
       [](TestPlayer& p) {
         p.router.preferences.southpaw = true;
         p.push(PadAxis::right_x, 1.0f);
       },
       1.0, 0.0},
  };
  for (const auto& c : cases) {
    TestPlayer player;
    c.act(player);
    const Command command = player.next();
    EXPECT_NEAR(command.move_x, c.x, 1e-6) << c.name;
    EXPECT_NEAR(command.move_y, c.y, 1e-6) << c.name;
  }
}

TEST(InputRouter, SprintingAndJumpingEndTheCrouch) {
  for (const int key : {int{Key::shift}, int{Key::space}}) {
    TestPlayer player;
    player.tap(Key::ctrl);
    EXPECT_TRUE(*player.next().crouch);
    player.tap(key);
    EXPECT_FALSE(*player.next().crouch);
    EXPECT_FALSE(player.router.crouch_toggle());
  }
}

TEST(InputRouter, TheCrouchButtonEndsASprintByTouch) {
  TestPlayer player;
  player.router.set_touch_action(TouchAction::sprint, true);
  EXPECT_TRUE(player.next().sprint);
  player.router.toggle_crouch();
  const Command command = player.next();
  EXPECT_TRUE(*command.crouch && !command.sprint);
}

TEST(InputRouter, AimingIsInFirstPersonAndCloser) {
  TestPlayer player;
  player.router.preferences.field_of_view = 90.0;
  player.router.toggle_view();
  EXPECT_EQ(player.next().view_mode, ViewMode::third_person);
  EXPECT_EQ(player.router.view_fov(), 90.0);
  player.press(MouseButton::right);
  EXPECT_EQ(player.next().view_mode, ViewMode::first_person);
  EXPECT_EQ(player.router.view_fov(), 75.0);
  player.press(Key::shift);
  EXPECT_EQ(player.next().view_mode, ViewMode::third_person) << "nobody aims at a sprint";
}

// --- Letting go

const std::function<void(TestPlayer&)> INTERRUPTIONS[] = {
    [](TestPlayer& p) { p.router.clear_held_actions(); },
    [](TestPlayer& p) {
      p.router.set_enabled(false);
      p.wait(2);
      p.router.set_enabled(true);
    },
    [](TestPlayer& p) {
      p.router.set_focus(false);
      p.wait(2);
      p.router.set_focus(true);
    },
};

TEST(InputRouter, WhatWasHeldHasToBePressedAnew) {
  for (const auto& interrupt : INTERRUPTIONS) {
    TestPlayer player;
    player.press(PadAxis::right_trigger);
    for (const int key : {int{'W'}, int{'R'}, int{'G'}, int{Key::shift}}) player.press(key);
    player.press(PadButton::right);
    player.press(TouchAction::aim);
    player.router.request_medkit();
    interrupt(player);
    player.push(PadAxis::right_trigger, 0.9f);  // still held, but it trembles
    Command command = player.next();
    EXPECT_EQ(command.move_y, -1.0) << "movement goes on at once";
    EXPECT_FALSE(command.reload || command.fire || command.aim || command.grenade || command.medkit);
    EXPECT_FALSE(command.sprint);

    player.release('R');
    player.press('R');
    player.release(PadAxis::right_trigger);
    player.press(PadAxis::right_trigger);
    player.release(PadButton::right);
    command = player.next();
    EXPECT_TRUE(command.reload && command.fire);
    EXPECT_EQ(command.call_in, CallIn::none);
  }
}

TEST(InputRouter, TheFirstClickAfterAnInterruptionCounts) {
  for (const auto& interrupt : INTERRUPTIONS) {
    TestPlayer player;
    player.press(MouseButton::left);
    player.release(MouseButton::left);
    interrupt(player);
    player.tap(MouseButton::left);
    EXPECT_TRUE(player.router.consume_fire_press() || player.router.fire_down());
    EXPECT_TRUE(player.next().fire);
    EXPECT_FALSE(player.next().fire);
  }
}

// Windows tell of the focus after the click that brought it.
TEST(InputRouter, TheClickThatBringsTheFocusCounts) {
  TestPlayer player;
  player.router.set_focus(false);
  player.next();
  player.press(MouseButton::left);
  player.router.set_focus(true);
  EXPECT_TRUE(player.next().fire);
}

TEST(InputRouter, PressesWhileItIsOffAreSomebodyElses) {
  TestPlayer player;
  player.router.set_enabled(false);
  player.press('V');
  player.press(MouseButton::left);
  player.turn_mouse(10);
  EXPECT_FALSE(player.router.request_medkit() || player.router.request_call_in(CallIn::hero));
  const Command off = player.next();
  player.router.set_enabled(true);
  const Command on = player.next();
  for (const Command& command : {off, on}) {
    EXPECT_FALSE(command.fire || command.medkit);
    EXPECT_EQ(choice(command), NOTHING);
    EXPECT_EQ(command.yaw, 0.0);
  }
}

// --- Devices

TEST(InputRouter, TheLastUsedDeviceDecides) {
  TestPlayer player;
  EXPECT_EQ(player.router.active_input(), ActiveInput::touch);
  player.send({.kind = InputEvent::Kind::touch, .pressed = true});
  EXPECT_TRUE(player.router.using_touch());
  player.press(MouseButton::left);
  EXPECT_FALSE(player.router.using_touch());
  EXPECT_TRUE(player.next().fire);
  player.tap(PadButton::a, 3);
  EXPECT_EQ(player.router.active_input(), ActiveInput::gamepad);
  EXPECT_EQ(player.router.controlling_device(), 3);
  player.router.device_removed(5);
  EXPECT_EQ(player.router.controlling_device(), 3);
  player.router.device_removed(3);
  EXPECT_EQ(player.router.controlling_device(), DeviceChoice::NO_PAD);
  EXPECT_EQ(player.router.active_input(), ActiveInput::touch);
  player.push(PadAxis::left_x, 0.2f, 3);
  player.router.set_touch_move({0.0f, -1.0f});
  player.next();
  EXPECT_EQ(player.router.active_input(), ActiveInput::touch) << "beside a worn stick";
}

TEST(InputRouter, AnotherGamepadTakesOverWithItsFirstPress) {
  TestPlayer player;
  player.press(PadAxis::right_trigger, 0);
  EXPECT_TRUE(player.next().fire);
  player.press(PadButton::x, 1);
  EXPECT_EQ(player.router.controlling_device(), 1);
  const Command command = player.next();
  EXPECT_TRUE(command.reload);
  EXPECT_FALSE(command.fire) << "held on the first one";
}

TEST(InputRouter, AWornStickOnTheTableTakesNothing) {
  TestPlayer player;
  player.push(PadAxis::left_x, 0.2f, 1);
  player.press(PadAxis::right_trigger, 0);
  for (int i = 0; i < 5; ++i) {
    player.push(PadAxis::left_x, 0.2f + 0.01f * static_cast<float>(i), 1);
    EXPECT_TRUE(player.next().fire);
  }
  for (int i = 0; i < 5; ++i) {
    player.push(PadAxis::left_x, i % 2 ? 0.145f : 0.155f, 1);
    EXPECT_TRUE(player.next().fire) << "at the edge of the dead zone";
  }
  EXPECT_EQ(player.router.controlling_device(), 0);
}

TEST(InputRouter, AnUnpluggedGamepadLetsGo) {
  TestPlayer player;
  player.press(PadAxis::right_trigger, 2);
  player.push(PadAxis::left_y, -1.0f, 2);
  EXPECT_TRUE(player.next().fire);
  player.input.pad_removed(2);
  const Command command = player.next();
  EXPECT_FALSE(command.fire || command.move_y != 0.0);
  EXPECT_EQ(player.router.controlling_device(), DeviceChoice::NO_PAD);
}

TEST(InputRouter, KnowsTheKindOfGamepad) {
  const std::pair<const char*, ControlLayout> cases[] = {
      {"Xbox Wireless Controller", ControlLayout::xbox},
      {"Generic XInput Pad", ControlLayout::xbox},
      {"X360 Wireless Controller", ControlLayout::xbox},
      {"Steam Virtual Gamepad", ControlLayout::xbox},
      {"DualSense", ControlLayout::playstation},
      {"PS4 Controller", ControlLayout::playstation},
      {"PLAYSTATION(R)3", ControlLayout::playstation},
      {"Some Joystick", ControlLayout::generic},
      // As browsers have it.
      {"Wireless Controller (STANDARD GAMEPAD Vendor: 054c Product: 09cc)", ControlLayout::playstation},
      {"045e-028e-Microsoft X-Box 360 pad", ControlLayout::xbox},
  };
  for (const auto& [name, layout] : cases) {
    TestPlayer player;
    player.input.pad_added(0, name);
    EXPECT_EQ(player.router.controller_layout(), ControlLayout::generic) << "not in use yet";
    player.tap(PadButton::a);
    EXPECT_EQ(player.router.controller_layout(), layout) << name;
  }
}

TEST(InputRouter, PhonesHaveNoMouse) {
  TestPlayer player(true);
  player.press(MouseButton::left);
  player.turn_mouse(10);
  const Command command = player.next();
  EXPECT_FALSE(command.fire);
  EXPECT_EQ(command.yaw, 0.0);
}

}  // namespace
}  // namespace zrv
