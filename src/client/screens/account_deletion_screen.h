// "DELETE GUEST ACCOUNT": what that means, and whether it has happened.
#pragma once

#include <string>

#include "client/menu/menu_screen.h"
#include "client/player/account_deletion.h"
#include "client/player/player.h"

namespace zrv {

class AccountDeletionScreen : MenuScreen {
 public:
  explicit AccountDeletionScreen(const ScreenKit& kit) : MenuScreen(kit), deletion_(kit.player.api) {}

  void open_account_deletion();

 private:
  std::string notice() const;
  Task<> submit_account_deletion();

  ZrvAccountDeletion deletion_;
  std::string asked_for_;  // whose account it is about
  Tasks tasks_;
};

}  // namespace zrv
