#include "client/input/device_choice.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <string>

namespace zrv {

ControlLayout controller_layout(std::string_view pad_name) {
  std::string name(pad_name);
  std::ranges::transform(name, name.begin(), [](char c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; });
  const auto has = [&](std::initializer_list<std::string_view> parts) {
    return std::ranges::any_of(parts, [&](auto part) { return name.find(part) != std::string::npos; });
  };
  // Browsers may name no more than the maker, by the number that USB knows him by. Steam hands on any gamepad
  // as one for the Xbox.
  if (has({"xbox", "x-box", "x360", "xinput", "steam", "045e"})) return ControlLayout::xbox;
  if (has({"playstation", "ps3", "ps4", "ps5", "dualshock", "dualsense", "054c"}))
    return ControlLayout::playstation;
  return ControlLayout::generic;
}

void DeviceChoice::touch() {
  using_touch = true;
  active_input = ActiveInput::touch;
}

void DeviceChoice::take_pad(int device) {
  pad = device;
  using_touch = false;
  active_input = ActiveInput::gamepad;
}

// Only on its way out: a worn stick that rests beyond the dead zone, or trembles at its edge, takes nothing
// from the other gamepads.
bool DeviceChoice::pushed(const InputEvent& axis, double dead_zone) {
  constexpr double TREMBLE = 0.02;
  const std::pair which(axis.device, axis.code);
  const double value = std::abs(axis.value);
  if (value > dead_zone) return pushed_.insert(which).second;
  if (value < dead_zone - TREMBLE) pushed_.erase(which);
  return false;
}

int DeviceChoice::observe(const InputEvent& event, bool handheld, double dead_zone) {
  switch (event.kind) {
    case InputEvent::Kind::touch:
    case InputEvent::Kind::drag:
      touch();
      return NO_PAD;
    case InputEvent::Kind::mouse_button:
    case InputEvent::Kind::mouse_motion:
    case InputEvent::Kind::wheel:
      if (event.device >= 0 && !handheld) using_touch = false;
      return NO_PAD;
    case InputEvent::Kind::pad_button:
      return event.pressed ? event.device : NO_PAD;
    case InputEvent::Kind::pad_axis:
      return pushed(event, dead_zone) ? event.device : NO_PAD;
    case InputEvent::Kind::key:
    case InputEvent::Kind::text:
      return NO_PAD;
  }
  return NO_PAD;
}

}  // namespace zrv
