// What the first start says about controllers. Every way out of it leads on, and it comes once.
#pragma once

#include <functional>

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"

namespace zrv {

class Files;
class ZrvInputRouter;

class FirstRunScreens {
 public:
  // What the player has and knows. All of it outlives the screens.
  struct Player {
    ZrvInputRouter& router;
    Files& files;
    std::function<void()> start_practice;
  };
  FirstRunScreens(const Services& services, ScreenFrame& frame, const Navigator& navigator, Player player)
      : services_(services), frame_(frame), navigator_(navigator), player_(std::move(player)) {}

  void controller_intro();
  void show_pairing_help();

 private:
  void remember_seen();
  void dismiss_controller_intro();

  const Services services_;
  ScreenFrame& frame_;
  const Navigator& navigator_;
  const Player player_;
};

}  // namespace zrv
