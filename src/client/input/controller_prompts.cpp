#include "client/input/controller_prompts.h"

#include <cstddef>

#include "base/table.h"
#include "client/input/fixed_controls.h"

namespace zrv::ZrvControllerPrompts {
namespace {

// clang-format off
struct ActionRow { std::string_view label, touch; };
constexpr Table<Action, ActionRow> ACTIONS{{
  // label           touch
  {"Move",           "Drag left pad"},
  {"Look",           "Drag right field"},
  {"Fire",           "Tap fire"},
  {"Aim",            "Hold aim"},
  {"Reload",         "Tap reload"},
  {"Jump",           "Tap jump"},
  {"Sprint",         "Tap sprint"},
  {"Weapon change",  "Tap weapon slot"},
  {"Interact",       "Tap interact"},
  {"Menu",           "Tap menu"},
  {"Back",           "Tap back"},
  {"Navigate",       "Swipe"},
  {"Activate",       "Tap"},
}};

// In the order of PadButton. Without a name a button is known by its number.
struct ButtonRow { std::string_view generic, xbox, playstation; };
constexpr ButtonRow BUTTONS[] = {
  // generic             Xbox        PlayStation
  {"",                   "A",        "Cross"},
  {"",                   "B",        "Circle"},
  {"",                   "X",        "Square"},
  {"",                   "Y",        "Triangle"},
  {"View button",        "View",     "Share"},
  {"",                   "",         ""},
  {"Menu button",        "Menu",     "Options"},
  {"Left stick press",   "LS press", "L3 press"},
  {"Right stick press",  "RS press", "R3 press"},
  {"",                   "LB",       "L1"},
  {"",                   "RB",       "R1"},
};
constexpr ButtonRow LEFT_TRIGGER{"Left trigger", "LT", "L2"}, RIGHT_TRIGGER{"Right trigger", "RT", "R2"};
// clang-format on

std::string_view in(const ButtonRow& row, ControlLayout layout) {
  return layout == ControlLayout::xbox          ? row.xbox
         : layout == ControlLayout::playstation ? row.playstation
                                                : row.generic;
}

std::string name(PadButton button, ControlLayout layout) {
  const auto number = static_cast<std::size_t>(button);
  const std::string_view name = number < std::size(BUTTONS) ? in(BUTTONS[number], layout) : "";
  return name.empty() ? "Button " + std::to_string(number + 1) : std::string(name);
}

std::string name(PadAxis trigger, ControlLayout layout) {
  return std::string(in(trigger == PadAxis::left_trigger ? LEFT_TRIGGER : RIGHT_TRIGGER, layout));
}

std::string on_gamepad(Action action, ControlLayout layout, const ZrvInputPreferences& preferences) {
  const auto& play = preferences.gamepad_bindings;
  switch (action) {
    case Action::move:
      return preferences.southpaw ? "Right stick" : "Left stick";
    case Action::look:
      return preferences.southpaw ? "Left stick" : "Right stick";
    case Action::fire:
      return name(preferences.fire_axis, layout);
    case Action::aim:
      return name(preferences.aim_axis, layout);
    case Action::reload:
      return name(play[PadAction::reload], layout);
    case Action::jump:
      return name(play[PadAction::jump], layout);
    case Action::sprint:
      return name(play[PadAction::sprint], layout);
    case Action::weapon_change:
      return name(play[PadAction::swap], layout);
    case Action::interact:
      return name(play[PadAction::interact], layout);
    case Action::menu:
      return name(play[PadAction::menu], layout);
    case Action::back:
      return name(preferences.ui_bindings[MenuAction::back], layout);
    case Action::activate:
      return name(preferences.ui_bindings[MenuAction::activate], layout);
    case Action::navigate:
      break;
  }
  return "D-pad";
}

std::string movement_keys(const ZrvInputPreferences& preferences, const InputState& keyboard) {
  const auto key = [&](KeyAction action) { return keyboard.key_name(preferences.bindings[action]); };
  const std::string forward = key(KeyAction::move_forward), back = key(KeyAction::move_back),
                    left = key(KeyAction::move_left), right = key(KeyAction::move_right);
  if (forward == "W" && back == "S" && left == "A" && right == "D") return "WASD";
  return "Forward " + forward + " / Back " + back + " / Left " + left + " / Right " + right;
}

std::string on_keyboard(Action action, const ZrvInputPreferences& preferences, const InputState& keyboard) {
  const auto key = [&](KeyAction bound) { return keyboard.key_name(preferences.bindings[bound]); };
  switch (action) {
    case Action::move:
      return movement_keys(preferences, keyboard);
    case Action::look:
      return "Mouse";
    case Action::fire:
      return "Left mouse";
    case Action::aim:
      return "Right mouse";
    case Action::reload:
      return key(KeyAction::reload);
    case Action::jump:
      return key(KeyAction::jump);
    case Action::sprint:
      return key(KeyAction::sprint);
    case Action::weapon_change:
      return "1/2/3";
    case Action::interact:
      return key(KeyAction::interact);
    case Action::menu:
    case Action::back:
      return key(KeyAction::menu);
    case Action::navigate:
      return "Arrows";
    case Action::activate:
      break;
  }
  return "Enter";
}

// Empty when the player has bound it to something else.
std::string on_any(FixedControl control, ControlLayout layout, const ZrvInputPreferences& preferences,
                   const InputState& keyboard) {
  if (layout == ControlLayout::keyboard) {
    const int key = FixedControls::key(control, preferences);
    return key == Key::none ? "" : keyboard.key_name(key);
  }
  const std::optional<PadButton> button = FixedControls::button(control, preferences);
  return !button ? "" : *button == PadButton::down ? "D-pad down" : name(*button, layout);
}

}  // namespace

Glyph get_glyph(Action action, ControlLayout layout, const ZrvInputPreferences& preferences,
                const InputState& keyboard) {
  const ActionRow& row = ACTIONS[action];
  const std::string glyph = layout == ControlLayout::touch      ? std::string(row.touch)
                            : layout == ControlLayout::keyboard ? on_keyboard(action, preferences, keyboard)
                                                                : on_gamepad(action, layout, preferences);
  const std::string label(row.label);
  return {label, glyph, label + ": " + glyph};
}

std::vector<Glyph> fixed_controls(ControlLayout layout, const ZrvInputPreferences& preferences,
                                  const InputState& keyboard) {
  constexpr std::pair<FixedControl, const char*> SHOWN[] = {{FixedControl::crouch, "Crouch"},
                                                            {FixedControl::grenade, "Throw"},
                                                            {FixedControl::throwable, "Frag or Molotov"},
                                                            {FixedControl::medkit, "Medkit"}};
  std::vector<Glyph> all;
  if (layout == ControlLayout::touch) return all;
  for (const auto& [control, label] : SHOWN)
    if (const std::string glyph = on_any(control, layout, preferences, keyboard); !glyph.empty())
      all.push_back({label, glyph, std::string(label) + ": " + glyph});
  return all;
}

Introduction onboarding_model(bool connected, bool dismissed, ActiveInput active_input) {
  return {
      .show = !dismissed,
      .title = "Controller recommended",
      .body = "Pair a Bluetooth controller for a familiar shooter layout.",
      .status = connected ? "Controller ready" : "Controller not connected",
      .primary_label = connected ? "Try controls" : "Pairing help",
      .secondary_label = "Continue with touch",
      .pairing_help =
          "Pairing is handled by your device's Bluetooth settings. Open Settings, find Bluetooth, put the "
          "controller in pairing mode, and connect. Return here when done.",
      .touch_overlay_visible = active_input == ActiveInput::touch || !connected};
}

}  // namespace zrv::ZrvControllerPrompts
