// Where players begin and come back to. It needs no connection.
#pragma once

#include <string>

#include "client/menu/menu_screen.h"

namespace zrv {

class HomeScreen : MenuScreen {
 public:
  using MenuScreen::MenuScreen;

  // Whatever was played has been left.
  void open();

 private:
  void add_actions(Box& actions);
  void add_more(Box& actions);
  void toggle_home_more_options();
  std::string account_text() const;
  bool knows_progress() const;
  std::string progress_text() const;
  void add_overview(Box& overview);

  NodeRef<Button> toggle_;
  NodeRef<Control> more_;
};

}  // namespace zrv
