// Lies over a match that stands still, and asks whether to leave it.
#pragma once

#include "client/menu/screen_frame.h"

namespace zrv {

// Remove it when the player stays. Leaving clears the screen.
Control& add_leave_review(const Services& services, ScreenFrame& frame, ScreenFrame::Action stay,
                          ScreenFrame::Action leave);

}  // namespace zrv
