// "DELETE GUEST ACCOUNT": what that means, and whether it has happened.
#pragma once

#include <string>

#include "client/menu/navigator.h"
#include "client/menu/screen_frame.h"
#include "client/online/account_deletion.h"
#include "client/online/app_coordinator.h"

namespace zrv {

class AccountDeletionScreen {
 public:
  // All of it outlives the screen.
  AccountDeletionScreen(const Services& services, ScreenFrame& frame, const Navigator& navigator,
                        ZrvAppCoordinator& flow)
      : services_(services), frame_(frame), navigator_(navigator), flow_(flow), deletion_(flow.api) {}

  void open_account_deletion();

 private:
  std::string notice() const;
  Task<> submit_account_deletion();

  const Services services_;
  ScreenFrame& frame_;
  const Navigator& navigator_;
  ZrvAppCoordinator& flow_;
  ZrvAccountDeletion deletion_;
  std::string player_;  // whose account it is about
  Tasks tasks_;
};

}  // namespace zrv
