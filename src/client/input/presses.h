// What the player holds, as commands have to hear of it: a press counts even when it was over before the tick
// that it is told with, and after a clear everything has to be pressed anew.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/input/events.h"

namespace zrv {

// The HUD's buttons that are pressed and let go.
enum class TouchAction : std::uint8_t { aim, interact, fire, reload, jump, sprint, grenade };
constexpr std::size_t rows_of(TouchAction) {
  return static_cast<std::size_t>(TouchAction::grenade) + 1;
}
enum class VolumeKey : std::uint8_t { up, down };
constexpr std::array<std::string_view, 2> names_of(VolumeKey) {
  return {"up", "down"};
}

// Whatever is either pressed or not.
struct Switch {
  enum class Of : std::uint8_t { keyboard, mouse, pad, trigger, screen, volume };

  constexpr explicit Switch(int key) : of(Of::keyboard), code(key) {}
  constexpr explicit Switch(MouseButton button) : of(Of::mouse), code(static_cast<int>(button)) {}
  constexpr explicit Switch(PadButton button) : of(Of::pad), code(static_cast<int>(button)) {}
  constexpr explicit Switch(PadAxis trigger) : of(Of::trigger), code(static_cast<int>(trigger)) {}
  constexpr explicit Switch(TouchAction button) : of(Of::screen), code(static_cast<int>(button)) {}
  constexpr explicit Switch(VolumeKey key) : of(Of::volume), code(static_cast<int>(key)) {}
  bool operator==(const Switch&) const = default;

  Of of;
  int code;
};

class Presses {
 public:
  void press(Switch one);
  void release(Switch one);

  // Held, or pressed since the last command.
  bool down(Switch one) const;
  // Pressed since the last command.
  bool fresh(Switch one) const;
  // Held, even if it no longer counts.
  bool held(Switch one) const;

  // A command has told of everything that was fresh.
  void told();
  // What is held counts no more until it is pressed again.
  void clear();
  // The device is gone, or somebody else has it.
  void forget(Switch::Of device);

 private:
  struct Press {
    Switch one;
    bool held = true;
    bool fresh = true;
    bool counts = true;
  };
  const Press* find(Switch one) const;

  std::vector<Press> presses_;
};

}  // namespace zrv
