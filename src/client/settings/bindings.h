// One of the keys and buttons that players can change, whichever device it is on.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "client/input/input_preferences.h"

namespace zrv {

class InputState;
class ZrvTextCatalog;

struct Binding {
  enum class Group : std::uint8_t { keyboard, gamepad, menu };

  Group group;
  std::size_t action;  // in the order of the group's actions

  std::string name() const;  // "gamepad_jump"
  // A key, or a gamepad's button.
  int code(const ZrvInputPreferences& preferences) const;
  void set_code(ZrvInputPreferences& preferences, int code) const;
  // Who else in the group has that key or button.
  std::optional<Binding> rival(const ZrvInputPreferences& preferences, int code) const;
  // "Keyboard · jump: Space"
  std::string caption(const ZrvTextCatalog& texts, const ZrvInputPreferences& preferences,
                      const InputState& keyboard) const;
};

// In the order in which forms show them.
std::vector<Binding> all_bindings();

}  // namespace zrv
