// For parts of a page that stand elsewhere when there is more room, or less.
#pragma once

#include "engine/ui/ui_root.h"

namespace zrv {

// Whatever has the focus keeps it, also inside of the part.
inline void move_with_focus(Control& part, Control& place) {
  if (part.parent() == &place) return;
  Control* focused = part.ui()->focused();
  part.move_to(place);
  if (focused) focused->grab_focus();
}

}  // namespace zrv
