// Deletes the account: what that means, and whether it has happened.
#pragma once

#include <string>

#include "client/menu/menu_screen.h"
#include "client/player/account_deletion.h"
#include "client/player/player.h"
#include "client/shop/economy.h"

namespace zrv {

class AccountDeletionScreen : MenuScreen {
 public:
  // `economy` outlives it.
  AccountDeletionScreen(const ScreenKit& kit, Economy& economy)
      : MenuScreen(kit), economy_(economy), deletion_(kit.player.api) {}

  void open_account_deletion();

 private:
  std::string warning(bool guest) const;
  std::string notice() const;
  Task<> submit_account_deletion();

  Economy& economy_;
  ZrvAccountDeletion deletion_;
  std::string asked_for_;  // whose account it is about
  std::string warning_;
  Tasks tasks_;
};

}  // namespace zrv
