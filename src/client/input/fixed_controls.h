// The keys and buttons that players can't change. One that the player has bound to something else does only
// that.
#pragma once

#include <cstdint>
#include <optional>

#include "client/input/input_preferences.h"
#include "client/input/presses.h"

namespace zrv {

enum class FixedControl : std::uint8_t {
  sidearm,
  rifle,
  shotgun,
  special,
  throwable,
  view,
  grenade,
  medkit,
  crouch,
  snitch,
  homies,
  driveby,
  hero,
  driveby_or_hero,  // tapped or held
};
constexpr std::size_t rows_of(FixedControl) {
  return static_cast<std::size_t>(FixedControl::driveby_or_hero) + 1;
}

class FixedControls {
 public:
  // Both outlive it.
  FixedControls(const ZrvInputPreferences& preferences, const Presses& presses)
      : preferences_(preferences), presses_(presses) {}

  bool down(FixedControl one) const;
  bool fresh(FixedControl one) const;

  // What does it now: Key::none, or no button, where there is none.
  static int key(FixedControl one, const ZrvInputPreferences& preferences);
  static std::optional<PadButton> button(FixedControl one, const ZrvInputPreferences& preferences);

 private:
  template <class Ask>
  bool any(FixedControl one, const Ask& ask) const;

  const ZrvInputPreferences& preferences_;
  const Presses& presses_;
};

}  // namespace zrv
