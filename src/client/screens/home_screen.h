// Where players begin and come back to. It needs no connection.
#pragma once

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"

namespace zrv {

class HomeScreen {
 public:
  // All of it outlives the screen.
  HomeScreen(const Services& services, ScreenFrame& frame, const Navigator& navigator)
      : services_(services), frame_(frame), navigator_(navigator) {}

  // Whatever was played has been left.
  void open();

 private:
  void add_actions(Box& actions);
  void add_more(Box& actions);
  void toggle_home_more_options();
  void add_overview(Box& overview);

  const Services services_;
  ScreenFrame& frame_;
  const Navigator& navigator_;
  NodeRef<Button> toggle_;
  NodeRef<Control> more_;
};

}  // namespace zrv
