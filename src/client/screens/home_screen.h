// Where players begin and come back to. It needs no connection.
#pragma once

#include <string>

#include "client/menu/menu_screen.h"

namespace zrv {

class ZrvPlayerActivity;
class ZrvUpdateCheck;

class HomeScreen : MenuScreen {
 public:
  // Both outlive the screen.
  HomeScreen(const ScreenKit& kit, ZrvUpdateCheck& updates, ZrvPlayerActivity& activity);

  // Whatever was played has been left.
  void open();

 private:
  void add_actions(Box& actions);
  void add_more(Box& actions);
  void toggle_home_more_options();
  void add_update_nudge(Control& actions);
  std::string account_text() const;
  bool knows_progress() const;
  std::string progress_text() const;
  void add_overview(Box& overview);

  ZrvUpdateCheck& updates_;
  ZrvPlayerActivity& activity_;
  NodeRef<Box> actions_;
  NodeRef<Button> toggle_;
  NodeRef<Control> more_;
  Connection news_;
};

}  // namespace zrv
