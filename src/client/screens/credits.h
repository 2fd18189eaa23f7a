// Who made what the game is made of, and under which licences.
#pragma once

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"

namespace zrv {

// The navigator outlives the screen.
void open_credits(const Services& services, ScreenFrame& frame, const Navigator& navigator);

}  // namespace zrv
