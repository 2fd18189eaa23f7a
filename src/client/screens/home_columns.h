// The two columns of a home screen: what there is to know, and what there is to do.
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
