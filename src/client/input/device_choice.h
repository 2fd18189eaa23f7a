// Which devices the player uses. Keys and mouse always count; of several gamepads one plays at a time.
#pragma once

#include <array>
#include <cstdint>
#include <set>
#include <string_view>
#include <utility>

#include "engine/input/events.h"

namespace zrv {

// What prompts speak of. Keys and mouse change nothing here: `using_touch` tells them from fingers.
enum class ActiveInput : std::uint8_t { touch, gamepad };
constexpr std::array<std::string_view, 2> names_of(ActiveInput) {
  return {"Touch", "Gamepad"};
}

// Whose names prompts use for controls.
enum class ControlLayout : std::uint8_t { generic, xbox, playstation, touch, keyboard };
constexpr std::array<std::string_view, 5> names_of(ControlLayout) {
  return {"Generic", "Xbox", "PlayStation", "Touch", "Keyboard"};
}
// The layout of a gamepad, by its name.
ControlLayout controller_layout(std::string_view pad_name);

struct DeviceChoice {
  static constexpr int NO_PAD = -1;

  ActiveInput active_input = ActiveInput::touch;
  bool using_touch = false;
  int pad = NO_PAD;

  void touch();
  void take_pad(int device);
  // The gamepad that the player reaches for with this event, if it does that.
  int observe(const InputEvent& event, bool handheld, double dead_zone);

 private:
  bool pushed(const InputEvent& axis, double dead_zone);

  std::set<std::pair<int, int>> pushed_;  // axes beyond the dead zone, with their gamepads
};

}  // namespace zrv
