// Buttons that report and block: in the menu over an online match, for two minutes afterwards in the
// settings, and in a room.
#pragma once

#include <string>

#include "client/menu/menu_screen.h"
#include "client/support/safety_panel.h"

namespace zrv {

class ZrvActor;
class ZrvMatch;

class SafetyActions : MenuScreen {
 public:
  // Both outlive it.
  SafetyActions(const ScreenKit& kit, ZrvSafetyPanel& panel);

  // Remembers who plays in an online match. False when nobody there can be reported.
  bool capture_safety_roster(const ZrvMatch& match, const ZrvActor* own);
  bool capture(SafetyContext context);
  bool asking() const { return panel_.is_open(); }
  // For those whom the player has just met.
  void add_recent_safety_actions(Control& box);
  void open(const std::string& target, SafetyAction action, Button& button, const std::string& label) {
    panel_.open_for(target, action, &button, label);
  }

 private:
  void sync_safety_identity();
  Task<SafetyOutcome> submit_safety(SafetyRequest request);
  void add_button(Control& row, SafetyAction action, const SafetyContext::Person& person);

  ZrvSafetyPanel& panel_;
  SafetyContext context_;  // the last one that the panel took
  std::string scope_;      // whose panel it is
  Connection player_change_;
  Connection panel_change_;
};

}  // namespace zrv
