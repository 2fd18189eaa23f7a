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
// `title_height`: at most so much of the screen for each line of the title, of which there are one or two.
HomeColumns home_columns(ScreenFrame& frame, Box& content, float title_height = 0.25f, int title_lines = 2);

// The one thing to do next.
Button& make_poster_button(Button& button);

}  // namespace zrv
