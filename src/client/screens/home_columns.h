// A screen like a poster: a large title and what there is to know beside what there is to do, and the people
// in the street free above that.
#pragma once

#include "client/menu/screen_frame.h"

namespace zrv {

struct HomeColumns {
  Box& overview;  // begins with the screen's description
  Box& actions;
};
struct HomeStyle {
  float title_height = 0.25f;  // of each line of the title, at most, in parts of the screen
  int title_lines = 2;         // or one
  bool overview_first = false;
};
// On narrow and low screens both columns become one, with the actions first unless the style says otherwise.
HomeColumns home_columns(ScreenFrame& frame, Box& content, const HomeStyle& style = {});

// The one thing to do next.
Button& make_poster_button(Button& button);

}  // namespace zrv
