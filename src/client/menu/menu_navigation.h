// Makes one direction of a gamepad's D-pad and left stick, for moving the focus in menus: once when it is
// pushed, and again and again while it is held.
#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "engine/math.h"

namespace zrv {

struct InputEvent;

class ZrvMenuNavigation {
 public:
  // The new direction, when this event changed it: {0, -1} up, {0, 1} down, {-1, 0} left, {1, 0} right. Zero
  // for everything else. Has to hear of sticks while no menu is shown, too.
  Vec2i observe(const InputEvent& event, std::int64_t now_ms);
  // To be asked in every frame: the direction that is held, whenever it counts again.
  Vec2i repeat(std::int64_t now_ms);
  // For a new screen: what is still held for the last one doesn't move its focus.
  void clear();

 private:
  static constexpr std::int64_t NEVER = -1;

  struct Stick {
    Vec2i held{0};
    Vec2i spent{0};  // what of it counts no more until it is let go or turned round
  };

  std::array<Vec2i, 4> buttons_{};  // what each of the D-pad asks for
  std::map<int, Stick> sticks_;     // of each gamepad: one that nobody holds reports, too
  Vec2i direction_{0};
  std::int64_t next_ms_ = NEVER;
};

}  // namespace zrv
