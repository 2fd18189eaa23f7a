// What has changed in this version and the ones before.
#pragma once

#include "client/menu/menu_screen.h"

namespace zrv {

// From now on the player's files know that he has seen it.
void open_whats_new(const ScreenKit& kit);

}  // namespace zrv
