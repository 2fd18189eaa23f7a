// "Arsenal" in the menu of a practice match: hands any weapon to the player. For those whom the backend calls
// `superadmin`.
#pragma once

#include <functional>
#include <string>

#include "client/menu/screen_frame.h"

namespace zrv {

class ZrvMatch;

namespace ZrvArsenalPanel {

struct Parts {
  const Services& services;
  ScreenFrame& frame;
  ZrvMatch& match;                                   // runs on this device
  bool& expanded;                                    // kept from menu to menu
  std::function<void(const std::string&)> populate;  // makes the menu anew, with the focus on that button
  ScreenFrame::Action close_match_menu;
};
// All of it outlives the buttons.
void add_to(Control& box, const Parts& parts);

}  // namespace ZrvArsenalPanel
}  // namespace zrv
