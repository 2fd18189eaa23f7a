// For pages that appear under hands which are still busy with what was there before.
#pragma once

#include "engine/ui/control.h"

namespace zrv {

// For a second the page takes no press, whatever it comes from: who was still shooting or tapping would
// choose unread. `panel` is the one that holds the page.
void hold_back_presses(Control& panel);

}  // namespace zrv
