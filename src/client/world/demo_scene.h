// What the demo edition does not show of a map.
#pragma once

#include "engine/scene/node.h"

namespace zrv::ZrvClientEdition {

// Hides the boards with brands anywhere below the node, and answers how many. Outside the demo nothing.
int prepare_presentation(Node& presentation, bool demo);

}  // namespace zrv::ZrvClientEdition
