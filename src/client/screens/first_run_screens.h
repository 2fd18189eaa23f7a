// What the first start says about controllers. Every way out of it leads on, and it comes once.
#pragma once

#include <functional>

#include "client/menu/menu_screen.h"

namespace zrv {

class ZrvInputRouter;

class FirstRunScreens : MenuScreen {
 public:
  // What the player has and knows. All of it outlives the screens.
  struct Parts {
    ZrvInputRouter& router;
    std::function<void()> start_practice;
  };
  FirstRunScreens(const ScreenKit& kit, Parts parts) : MenuScreen(kit), parts_(std::move(parts)) {}

  void controller_intro();
  void show_pairing_help();

 private:
  void remember_seen();
  void dismiss_controller_intro();

  const Parts parts_;
};

}  // namespace zrv
