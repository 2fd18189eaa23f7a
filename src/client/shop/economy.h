// What the screens share on which somebody signs in, buys, or chooses his gear.
#pragma once

#include <string>
#include <string_view>

#include "base/task.h"
#include "client/menu/menu_screen.h"
#include "client/shop/press_guard.h"

namespace zrv {

class TextField;
struct Outcome;

class Economy : MenuScreen {
 public:
  explicit Economy(const ScreenKit& kit) : MenuScreen(kit), requests_(kit.services.clock) {}

  std::string account_email;  // last taken from its field
  std::string account_note;   // how the last action ended; the next of these screens shows it

  // The page is of what the player has. When he is signed out it makes way for one that says so and leads on.
  void end_with_sign_out(Control& page);
  // Says that the player is being connected, on a screen of that title. True when he is, and still there.
  Task<bool> connecting_screen(std::string title);
  // "Brox Points 1200 · Cash 300 · Gold 0 · Level 4"
  std::string wallet_line() const;
  // What a screen of his begins with: his purses, and how the last action ended.
  std::string wallet_and_note() const;
  std::string api_error_text(std::string_view code) const;
  // As PressGuard::begin, for all of these screens. Takes the last outcome's place while a new one is
  // awaited; one of the two below has to follow.
  PressGuard::Turn begin_request(std::string what);
  // `done`, or why not.
  void take_note(const Outcome& outcome, std::string done);
  // The same for what costs something: nobody reads that nothing was paid while nobody knows.
  void take_payment_note(const Outcome& outcome, std::string done);

  // Empty when something new can be asked for: while it works on another request, the backend would refuse.
  std::string busy_reason() const;
  void keep_off_while_busy(Button& button);
  Button& action(Control& box, std::string_view text, ScreenFrame::Action act, bool primary = false);
  TextField& economy_field(Control& box, std::string id, std::string_view hint, std::string_view text = {});

  // Whether this device's player has once signed in by mail.
  bool linked_account() const;
  void mark_linked();
  // The player is no guest: his mail address brings him back. Gold is only sold to such players.
  bool has_account() const;

 private:
  void tell_signed_out();

  PressGuard requests_;
};

}  // namespace zrv
