// Where keys and gamepads go: into the match while one is played, else into the menus, where a gamepad does
// what the arrows, Enter and Escape do.
#pragma once

#include <functional>

#include "client/input/input_router.h"
#include "client/menu/menu_navigation.h"
#include "client/menu/screen_frame.h"

namespace zrv {

class InputRouting : public Node {
 public:
  struct Ways {
    std::function<void()> open_match_menu;
    std::function<void()> home;
  };
  // All of it outlives the node. `ui.menu_keys` tells whether a match is played.
  InputRouting(UiRoot& ui, ScreenFrame& frame, ZrvInputRouter& router, const Clock& clock, Ways ways);

  // One step back: presses the way back of the topmost dialogue, else of the screen, else leads Home. Never
  // ends the program. While a match is played it opens what lies over it.
  void menu_back();

 protected:
  bool on_input(const InputEvent& event) override;
  void on_frame(double seconds) override;

 private:
  bool playing() const;
  bool wants_menu(const InputEvent& event) const;
  void steer_menu(const InputEvent& event);
  void move(const Vec2i& direction);
  void press(int key);
  std::int64_t now_ms() const;

  UiRoot& ui_;
  ScreenFrame& frame_;
  ZrvInputRouter& router_;
  const Clock& clock_;
  const Ways ways_;
  ZrvMenuNavigation menu_navigation_;
};

}  // namespace zrv
