// A screen like a poster: a large title and what there is to know beside what there is to do, and the people
// in the street free above that.
#pragma once

#include "client/menu/screen_frame.h"

namespace zrv {

struct HomeColumns {
  Box& overview;  // begins with the screen's description
  Box& actions;
};
// On narrow and low screens they become one, with the actions first.
HomeColumns home_columns(ScreenFrame& frame, Box& content);

}  // namespace zrv
