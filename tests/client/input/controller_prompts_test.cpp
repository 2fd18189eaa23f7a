#include "client/input/controller_prompts.h"

#include <functional>

#include <gtest/gtest.h>

#include "base/names.h"

namespace zrv {
namespace {

using ZrvControllerPrompts::Action;
using ZrvControllerPrompts::get_glyph;

TEST(ControllerPrompts, NameEveryControl) {
  // clang-format off
  const struct { const char *label, *generic, *xbox, *playstation, *touch, *keyboard; } rows[] = {
    {"Move",          "Left stick",       "Left stick",  "Left stick",  "Drag left pad",    "WASD"},
    {"Look",          "Right stick",      "Right stick", "Right stick", "Drag right field", "Mouse"},
    {"Fire",          "Right trigger",    "RT",          "R2",          "Tap fire",         "Left mouse"},
    {"Aim",           "Left trigger",     "LT",          "L2",          "Hold aim",          "Right mouse"},
    {"Reload",        "Button 3",         "X",           "Square",      "Tap reload",       "R"},
    {"Jump",          "Button 1",         "A",           "Cross",       "Tap jump",         "Space"},
    {"Sprint",        "Left stick press", "LS press",    "L3 press",    "Tap sprint",       "Shift"},
    {"Weapon change", "Button 4",         "Y",           "Triangle",    "Tap weapon slot",  "1/2/3"},
    {"Interact",      "Button 2",         "B",           "Circle",      "Tap interact",     "E"},
    {"Menu",          "Menu button",      "Menu",        "Options",     "Tap menu",         "Escape"},
    {"Back",          "Button 2",         "B",           "Circle",      "Tap back",         "Escape"},
    {"Navigate",      "D-pad",            "D-pad",       "D-pad",       "Swipe",            "Arrows"},
    {"Activate",      "Button 1",         "A",           "Cross",       "Tap",              "Enter"},
  };
  // clang-format on
  for (std::size_t i = 0; i < std::size(rows); ++i) {
    const char* texts[] = {rows[i].generic, rows[i].xbox, rows[i].playstation, rows[i].touch,
                           rows[i].keyboard};
    for (std::size_t layout = 0; layout < std::size(texts); ++layout) {
      const auto glyph = get_glyph(static_cast<Action>(i), static_cast<ControlLayout>(layout));
      EXPECT_EQ(glyph.action_label, rows[i].label);
      EXPECT_EQ(glyph.glyph_text, texts[layout]);
      EXPECT_EQ(glyph.accessible_name, std::string(rows[i].label) + ": " + texts[layout]);
    }
  }
}

TEST(ControllerPrompts, FollowTheKeyboard) {
  InputState french;
  french.keyboard_changed({{'W', "Z"}, {'A', "Q"}});
  EXPECT_EQ(get_glyph(Action::move, ControlLayout::keyboard, {}, french).glyph_text,
            "Forward Z / Back S / Left Q / Right D");
}

TEST(ControllerPrompts, FollowTheBindings) {
  ZrvInputPreferences own;
  own.southpaw = true;
  std::swap(own.fire_axis, own.aim_axis);
  own.gamepad_bindings[PadAction::reload] = PadButton::right_shoulder;
  own.gamepad_bindings[PadAction::jump] = PadButton::guide;
  own.gamepad_bindings[PadAction::interact] = static_cast<PadButton>(20);
  own.ui_bindings[MenuAction::back] = PadButton::back;
  own.bindings[KeyAction::jump] = Key::f1;
  own.bindings[KeyAction::move_forward] = Key::up;
  const struct {
    Action action;
    ControlLayout layout;
    std::string text;
  } cases[] = {
      {Action::move, ControlLayout::xbox, "Right stick"},
      {Action::look, ControlLayout::xbox, "Left stick"},
      {Action::fire, ControlLayout::xbox, "LT"},
      {Action::fire, ControlLayout::playstation, "L2"},
      {Action::aim, ControlLayout::generic, "Right trigger"},
      {Action::reload, ControlLayout::xbox, "RB"},
      {Action::reload, ControlLayout::playstation, "R1"},
      {Action::reload, ControlLayout::generic, "Button 11"},
      {Action::jump, ControlLayout::playstation, "Button 6"},
      {Action::interact, ControlLayout::xbox, "Button 21"},
      {Action::back, ControlLayout::playstation, "Share"},
      {Action::jump, ControlLayout::keyboard, "F1"},
      {Action::move, ControlLayout::keyboard, "Forward Up / Back S / Left A / Right D"},
      {Action::jump, ControlLayout::touch, "Tap jump"},
  };
  for (const auto& c : cases)
    EXPECT_EQ(get_glyph(c.action, c.layout, own).glyph_text, c.text)
        << names_of(c.action)[static_cast<std::size_t>(c.action)] << " on " << text(c.layout);
}

// Whoever buys a medkit has to find out how to use it.
TEST(ControllerPrompts, TellWhatNobodyCanChange) {
  ZrvInputPreferences own;
  own.bindings[KeyAction::reload] = 'G';
  own.gamepad_bindings[PadAction::reload] = PadButton::left_shoulder;
  const struct {
    ControlLayout layout;
    ZrvInputPreferences preferences;
    std::string text;
  } cases[] = {
      {ControlLayout::keyboard, {}, "Crouch: Ctrl · Throw: G · Frag or Molotov: B · Medkit: H"},
      {ControlLayout::xbox, {}, "Crouch: RS press · Throw: D-pad down · Frag or Molotov: RB · Medkit: LB"},
      {ControlLayout::touch, {}, ""},
      {ControlLayout::keyboard, own, "Crouch: Ctrl · Frag or Molotov: B · Medkit: H"},
      {ControlLayout::xbox, own, "Crouch: RS press · Throw: D-pad down · Frag or Molotov: RB"},
  };
  for (const auto& c : cases) {
    std::string told;
    for (const auto& glyph : ZrvControllerPrompts::fixed_controls(c.layout, c.preferences))
      told += (told.empty() ? "" : " · ") + glyph.accessible_name;
    EXPECT_EQ(told, c.text);
  }
}

TEST(ControllerPrompts, IntroduceWhatIsThere) {
  const auto with = ZrvControllerPrompts::onboarding_model(true, false, ActiveInput::gamepad);
  EXPECT_TRUE(with.show);
  EXPECT_EQ(with.status, "Controller ready");
  EXPECT_EQ(with.primary_label, "Try controls");
  EXPECT_FALSE(with.touch_overlay_visible);
  const auto without = ZrvControllerPrompts::onboarding_model(false, true, ActiveInput::gamepad);
  EXPECT_FALSE(without.show);
  EXPECT_EQ(without.status, "Controller not connected");
  EXPECT_EQ(without.primary_label, "Pairing help");
  EXPECT_TRUE(without.touch_overlay_visible);
}

}  // namespace
}  // namespace zrv
