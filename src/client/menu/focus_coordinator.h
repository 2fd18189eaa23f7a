// Moves the focus on one screen by the names that ZrvMenuSemantics gives its controls, and lets the player
// play only while nothing lies over the match.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "client/menu/menu_semantics.h"
#include "engine/ui/control.h"

namespace zrv {

class ZrvInputRouter;

class ZrvFocusCoordinator {
 public:
  static constexpr std::size_t MAX_BINDINGS = 128;

  // Both outlive it.
  ZrvFocusCoordinator(ZrvMenuSemantics& semantics, ZrvInputRouter& router);

  // False, and the last screen stays, when the semantics refuse it or a control stands for two nodes.
  using Bound = std::pair<MenuNode, Control*>;
  bool bind_screen(std::string_view screen, const std::vector<Bound>& controls, const Rect& visible);

  // Ids are whole: "screen.id". False when the control can't have the focus now.
  bool focus(std::string_view id);
  // To the next that takes it: 1 forwards, -1 backwards, 0 beginning with `current`. The one that has it now.
  std::string navigate(std::string current, int direction);
  // Presses the button that has the focus.
  bool activate_current();

  bool push_modal(std::string_view id, std::vector<std::string> allowed, const std::string& focused);
  // Who has the focus now.
  std::string pop_modal();

  void set_gameplay_active(bool active);
  void on_application_focus(bool focused);
  void on_controller_removed();

 private:
  Control* eligible(std::string_view id) const;
  void open_gate();

  ZrvMenuSemantics& semantics_;
  ZrvInputRouter& router_;
  std::string screen_;
  std::vector<std::pair<std::string, NodeRef<Control>>> controls_;
  int modals_ = 0;
  bool gameplay_active_;
};

}  // namespace zrv
