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

template <class Ask>
bool FixedControls::any(FixedControl one, const Ask& ask) const {
  const Row& row = ROWS[one];
  return (!preferences_.bindings.holds(row.key) && ask(Switch(row.key))) ||
         (row.button && !preferences_.gamepad_bindings.holds(*row.button) && ask(Switch(*row.button)));
}

bool FixedControls::down(FixedControl one) const {
  return any(one, [this](Switch control) { return presses_.down(control); });
}

bool FixedControls::fresh(FixedControl one) const {
  return any(one, [this](Switch control) { return presses_.fresh(control); });
}

}  // namespace zrv
