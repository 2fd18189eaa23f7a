// Who made what the game is made of, and under which licences.
#pragma once

#include "client/menu/menu_screen.h"

namespace zrv {

void open_credits(const ScreenKit& kit);

}  // namespace zrv
