// How the player wants to steer: sensitivities, bindings, and what else the controls form offers.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

#include "base/json_fwd.h"
#include "base/result.h"
#include "base/table.h"
#include "engine/input/events.h"

namespace zrv {

class Files;

// In the order in which forms show them.
enum class KeyAction : std::uint8_t {
  move_forward,
  move_back,
  move_left,
  move_right,
  reload,
  jump,
  sprint,
  interact,
  menu
};
constexpr std::array<std::string_view, 9> names_of(KeyAction) {
  return {"move_forward", "move_back", "move_left", "move_right", "reload",
          "jump",         "sprint",    "interact",  "menu"};
}

enum class PadAction : std::uint8_t { reload, jump, sprint, interact, swap, menu };
constexpr std::array<std::string_view, 6> names_of(PadAction) {
  return {"reload", "jump", "sprint", "interact", "swap", "menu"};
}

enum class MenuAction : std::uint8_t { activate, back };
constexpr std::array<std::string_view, 2> names_of(MenuAction) {
  return {"activate", "back"};
}

// A key or button for each action, none of them twice.
template <class Action, class Code>
struct Bindings {
  Table<Action, Code> codes;

  Code& operator[](Action action) { return codes[action]; }
  Code operator[](Action action) const { return codes[action]; }
  bool holds(Code code) const { return std::ranges::find(codes, code) != codes.end(); }
  bool operator==(const Bindings&) const = default;
};

struct ZrvInputPreferences {
  static constexpr std::string_view FILE = "input-preferences.cfg";

  double touch_sensitivity = 1.0;
  double gamepad_sensitivity = 1.0;
  double mouse_sensitivity = 1.0;
  double dead_zone = 0.15;
  bool invert_y = false;
  Bindings<KeyAction, int> bindings{{{'W', 'S', 'A', 'D', 'R', Key::space, Key::shift, 'E', Key::escape}}};
  Bindings<PadAction, PadButton> gamepad_bindings{
      {{PadButton::x, PadButton::a, PadButton::left_stick, PadButton::b, PadButton::y, PadButton::start}}};
  // Apart from the others: a button may jump in play and activate in menus.
  Bindings<MenuAction, PadButton> ui_bindings{{{PadButton::a, PadButton::b}}};
  double field_of_view = 75.0;  // degrees
  bool southpaw = false;        // the sticks change places
  bool controller_intro_seen = false;
  PadAxis fire_axis = PadAxis::right_trigger;
  PadAxis aim_axis = PadAxis::left_trigger;

  bool operator==(const ZrvInputPreferences&) const = default;

  // Takes a whole record of any version, or changes nothing and tells the first thing that is wrong with it.
  Result<> apply(const Json& values);
  Json values() const;

  // False, and nothing changes, when there is no file or its record is refused.
  bool load_from(Files& files, std::string_view name = FILE);
  bool save_to(Files& files, std::string_view name = FILE) const;
};

}  // namespace zrv
