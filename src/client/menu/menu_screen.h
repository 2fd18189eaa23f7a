// What every menu screen is made from: the program around it, the frame that it stands in, the way to the
// others, and who looks at it.
//
//   class StoreScreen : MenuScreen {
//    public:
//     using MenuScreen::MenuScreen;
//     void open();
#pragma once

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"
#include "client/menu/ui_theme.h"

namespace zrv {

class Player;

// All of it outlives the screens.
struct ScreenKit {
  const Services& services;
  ScreenFrame& frame;
  Navigator& navigator;
  Player& player;
};

class MenuScreen {
 public:
  explicit MenuScreen(const ScreenKit& kit)
      : services_(kit.services), frame_(kit.frame), navigator_(kit.navigator), player_(kit.player) {}

 protected:
  // Adds "Back", which has the focus, but leaves the gold to what the screen wants to be done.
  Button& add_way_back(std::string_view screen = "home") {
    Button& back = frame_.fixed_menu_back([this, screen] { navigator_.open(screen); });
    ZrvUiTheme::emphasis(back, false);
    back.grab_focus();
    return back;
  }

  const Services services_;
  ScreenFrame& frame_;
  const Navigator& navigator_;
  Player& player_;
};

}  // namespace zrv
