// What has changed in this version and the ones before.
#pragma once

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"

namespace zrv {

class Files;

// From now on the player's files know that he has seen it. The navigator outlives the screen.
void open_whats_new(const Services& services, ScreenFrame& frame, const Navigator& navigator, Files& files);

}  // namespace zrv
