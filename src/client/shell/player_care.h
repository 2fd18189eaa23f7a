// Looks after the player: what he writes to the team, whom he reports or blocks, newer versions of the game,
// and how many others play.
#pragma once

#include <functional>
#include <string>

#include "client/player/player_activity.h"
#include "client/shop/economy.h"
#include "client/support/feedback_screens.h"
#include "client/support/safety_actions.h"
#include "client/update/update_check.h"
#include "client/update/update_screen.h"
#include "net/http.h"

namespace zrv {

class PlayerCare {
 public:
  struct Parts {
    Economy& economy;
    std::function<bool(const std::string&)> open_browser;
    std::function<bool()> in_match;
    std::function<std::string()> doing;  // "menu", "queue", "match" or "practice"
    std::function<std::string()> mode;   // of what he does
  };
  // All of it outlives this. Adds its screens.
  PlayerCare(const ScreenKit& kit, const Parts& parts);

  // Home is shown: whether there is a newer version, and what was written waits no longer.
  void at_home();
  // The player is back in the game, perhaps from the installer.
  void come_back() { update_flow_.resumed(); }
  // Sends what waits, two seconds at most, before the game closes.
  Task<> say_goodbye();

 private:
  const ScreenKit kit_;
  const Parts parts_;
  HttpClient http_;
  Connection polls_;

 public:
  ZrvUpdateCheck updates;
  ZrvPlayerActivity activity;
  ZrvFeedbackQueue feedback_queue;
  FeedbackScreens feedback;
  ZrvSafetyPanel& safety_panel;
  SafetyActions safety;

 private:
  Task<> flush_quietly();
  bool seen_by_somebody() const;

  ZrvUpdateDownloader downloader_;
  ZrvUpdateFlow update_flow_;
  UpdateScreen update_screen_;
  Tasks tasks_;
};

}  // namespace zrv
