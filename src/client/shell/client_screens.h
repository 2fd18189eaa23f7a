// The menu screens that there are, by the names under which they open each other.
#pragma once

#include <functional>

#include "client/screens/account_deletion_screen.h"
#include "client/screens/browser_screens.h"
#include "client/screens/first_run_screens.h"
#include "client/screens/home_screen.h"
#include "client/screens/practice_results.h"
#include "client/screens/practice_setup.h"
#include "client/settings/settings_screen.h"
#include "client/shell/player_care.h"
#include "client/shop/account_screen.h"
#include "client/shop/cosmetics/dressing_room.h"
#include "client/shop/heroes_screen.h"
#include "client/shop/loadout_screen.h"
#include "client/shop/store_screen.h"

namespace zrv {

class Renderer;

class ClientScreens {
 public:
  struct Parts {
    ZrvInputRouter& router;
    Renderer* renderer;  // null when nothing is drawn
    ZrvNarrator& narrator;
    VolumeKeys& volume_keys;
    ZrvPresentationPreferences& presentation;
    std::function<std::string_view()> heat;  // of a phone
    std::function<void(Control& box)> add_privacy;
    Possessions& own;  // the player's
    const Content& content;
    std::function<void()> leave_match;
    PracticeSetup::Start start_practice;
    std::function<void()> practice_again;  // like the last time
    std::function<bool(const std::string&)> open_browser;
    std::function<bool()> in_match;
    std::function<std::string()> doing;  // see PlayerCare
    std::function<std::string()> mode;
  };
  // All of it outlives the screens.
  ClientScreens(const ScreenKit& kit, const Parts& parts);

  // What a player sees who has just started the game.
  void open_first();
  void open_practice_results(const ZrvMatch& match, const ZrvActor* own) {
    practice_results_.open(match, own);
  }

  PlayerCare& care() { return care_; }

 private:
  const ScreenKit kit_;
  const Parts parts_;
  Economy economy_;
  PlayerCare care_;
  HomeScreen home_;
  FirstRunScreens first_run_;
  PracticeSetup practice_setup_;
  PracticeResults practice_results_;
  SettingsScreen settings_;
  ZinqOrders zinq_orders_;
  AccountScreen account_;
  StoreScreen store_;
  LoadoutScreen loadout_;
  HeroesScreen heroes_;
  DressingRoom dressing_room_;
  AccountDeletionScreen account_deletion_;
  BrowserScreens browser_;
};

}  // namespace zrv
