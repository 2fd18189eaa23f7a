#include "client/input/fixed_controls.h"

#include <optional>

#include "base/table.h"

namespace zrv {
namespace {

struct Row {
  int key = Key::none;
  std::optional<PadButton> button;
};

// clang-format off
constexpr Table<FixedControl, Row> ROWS{{
  // key        gamepad
  {'1',         {}},                          // sidearm
  {'2',         {}},                          // rifle
  {'3',         {}},                          // shotgun
  {'4',         {}},                          // special
  {'B',         PadButton::right_shoulder},   // throwable
  {'V',         PadButton::back},             // view
  {'G',         PadButton::down},             // grenade
  {'H',         PadButton::left_shoulder},    // medkit
  {Key::ctrl,   PadButton::right_stick},      // crouch
  {'Z',         PadButton::left},             // snitch
  {'X',         PadButton::up},               // homies
  {'C',         {}},                          // driveby
  {'N',         {}},                          // hero
  {Key::none,   PadButton::right},            // driveby_or_hero
}};
// clang-format on

}  // namespace

int FixedControls::key(FixedControl one, const ZrvInputPreferences& preferences) {
  return preferences.bindings.holds(ROWS[one].key) ? Key::none : ROWS[one].key;
}

std::optional<PadButton> FixedControls::button(FixedControl one, const ZrvInputPreferences& preferences) {
  const std::optional<PadButton> button = ROWS[one].button;
  return button && preferences.gamepad_bindings.holds(*button) ? std::nullopt : button;
}

template <class Ask>
bool FixedControls::any(FixedControl one, const Ask& ask) const {
  const int held = key(one, preferences_);
  const std::optional<PadButton> pressed = button(one, preferences_);
  return (held != Key::none && ask(Switch(held))) || (pressed && ask(Switch(*pressed)));
}

bool FixedControls::down(FixedControl one) const {
  return any(one, [this](Switch control) { return presses_.down(control); });
}

bool FixedControls::fresh(FixedControl one) const {
  return any(one, [this](Switch control) { return presses_.fresh(control); });
}

}  // namespace zrv
