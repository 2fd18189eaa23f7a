// "ACCOUNT": a guest signs in with a code from his mail, and takes a name.
#pragma once

#include <string>
#include <string_view>

#include "client/player/account.h"
#include "client/shop/economy.h"

namespace zrv {

class AccountScreen : MenuScreen {
 public:
  // All of it outlives the screen.
  AccountScreen(const ScreenKit& kit, Economy& economy, Account& account)
      : MenuScreen(kit), economy_(economy), account_(account) {}

  void open() { tasks_.run(open_account()); }

 private:
  Task<> open_account();
  // `next`: the field that the player goes on with; else he can go back.
  void show(std::string_view next = {});
  void add_sign_in(Box& box);
  void add_name(Box& box);
  // What it changes acts wherever the player is by then; only this screen is made anew.
  Task<> email_a_code(std::string address);
  Task<> verify(std::string code);
  Task<> save_name(std::string name);

  Economy& economy_;
  Account& account_;
  Tasks tasks_;
};

}  // namespace zrv
