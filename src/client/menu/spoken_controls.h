// What a screen reader finds on the screen: every control that can be seen, read and used, in reading order.
#pragma once

#include <optional>
#include <vector>

#include "client/menu/menu_semantics.h"
#include "engine/ui/control.h"

namespace zrv {

struct SpokenControl {
  NodeRef<Control> control;
  MenuNode node;                   // with bounds in whole pixels
  std::optional<double> fraction;  // of a slider: how far it is pushed
};

// `from` and everything in it. Names that come again are numbered, and texts that are too long for one name
// go on in further labels.
std::vector<SpokenControl> spoken_controls(Control& from);

}  // namespace zrv
