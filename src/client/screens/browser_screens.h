// What the browser build shows in place of other screens: one practises there, and reads what it cannot do.
#pragma once

#include <functional>
#include <string_view>

#include "client/menu/menu_screen.h"

namespace zrv {

class ZrvInputRouter;

class BrowserScreens : MenuScreen {
 public:
  // All of it outlives the screens.
  struct Parts {
    ZrvInputRouter& router;
    std::function<void()> start_practice;
    std::function<void()> leave_match;
    std::function<void()> at_home;
  };
  BrowserScreens(const ScreenKit& kit, Parts parts) : MenuScreen(kit), parts_(std::move(parts)) {}

  // From now on the names of the others lead here.
  void take_over(Navigator& navigator);

 private:
  void home();
  void controller_intro();
  void controls();
  void not_available(std::string_view why);
  void add_way_home(Box& box);
  void remember_seen();

  const Parts parts_;
};

}  // namespace zrv
